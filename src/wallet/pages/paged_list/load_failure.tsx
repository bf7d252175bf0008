// Stands where data should be that could not be had, and lets the customer ask for it again.
import type { ComponentChildren } from 'preact';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import css from './paged_list.module.css';

export class LoadFailure extends L10n(State<{ onRetry(): void }>) {
  build(): ComponentChildren {
    return (
      <div class={css.failure}>
        <p role="alert">{this.l10n('unmappedError')}</p>
        <UiButton variant="light" onPressed={this.props.onRetry}>
          {this.l10n('productSelect.update')}
        </UiButton>
      </div>
    );
  }
}
