// The sheet that confirms that the customer has ordered older history.
import type { ComponentChildren } from 'preact';
import { Page } from '~/ravel_app/async_page/page';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { routeOf } from '~/toolkit/route_view';
import css from './history_sheet.module.css';

export class OperationsDelaySuccessDialogPage extends Page {
  build(): ComponentChildren {
    return (
      <div class={css.sheet}>
        <p class={css.text}>{this.l10n('cbrpm_history.operationsDelayModal.successText')}</p>
        <UiButton variant="accept" onPressed={() => routeOf(this)?.close()}>
          {this.l10n('cbrpm_history.operationsDelayModal.doneBtn')}
        </UiButton>
      </div>
    );
  }
}
