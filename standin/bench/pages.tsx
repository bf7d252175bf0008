// The pages that `npm run bench` opens: a small one, and one with a date field.
import type { ComponentChildren } from 'preact';
import { UiDateRange } from '~/morvel_controls/ui_date_range/ui_date_range';
import { Page } from '~/ravel_app/async_page/page';
import { FormControl } from '~/ravel_app/forms/form_control';

export class SmallPage extends Page {
  override onInitPage(): void {
    this.setTitle(this.l10n('today'));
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
