// The notice that some banks show before the wallet's history is loaded. Closes with true once the customer has
// confirmed the notice.
import type { ComponentChildren } from 'preact';
import { Device } from '~/host/device';
import { Page } from '~/ravel_app/async_page/page';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { routeOf } from '~/toolkit/route_view';
import { ConsentButton } from './consent_button';
import css from './history_sheet.module.css';
import { agree, showNoMore } from './warning_choices';

export class WarningDialogPage extends Page {
  private readonly device = Injector.get(Device);
  private readonly agreement = new FormControl(this.device.preferences.get(agree) === true);
  private readonly showNoMore = new FormControl(this.device.preferences.get(showNoMore) === true);

  build(): ComponentChildren {
    const text = (key: string) => this.l10n(`cbrpm_history.warnModal.${key}`);
    return (
      <div class={css.sheet}>
        <div class={css.notice}>
          <h1 class={css.text}>{text('title')}</h1>
          <UiCheckbox control={this.agreement}>{text('agreement')}</UiCheckbox>
        </div>
        <UiCheckbox control={this.showNoMore}>{text('showNoMore')}</UiCheckbox>
        <ConsentButton agreement={this.agreement} onPressed={this.accept}>
          {text('acceptBtn')}
        </ConsentButton>
      </div>
    );
  }

  private readonly accept = (): void => {
    this.device.setPreference(agree, true);
    this.device.setPreference(showNoMore, this.showNoMore.value === true);
    routeOf(this)?.close(true);
  };
}
