// The pages that `npm run bench` opens: a small one, and one with a date field.
import type { ComponentChildren } from 'preact';
import { UiDateRange } from '~/morvel_controls/ui_date_range/ui_date_range';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { FormControl } from '~/ravel_app/forms/form_control';
import { L10n } from '~/ravel_app/localization/l10n';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { State } from '~/toolkit/state';

export class SmallPage extends L10n(OnInitPage(State)) {
  onInitPage(): void {
    RouterLayout.of(this)?.setTitle(this.l10n('today'));
  }

  build(): ComponentChildren {
    return (
      <>
        <p>{this.l10n('noAccounts')}</p>
        <button type="button">{this.l10n('adaptiveHint.ok')}</button>
      </>
    );
  }
}

const date = new FormControl<Date>();

export const DatePage = () => <UiDateRange control={date} />;
