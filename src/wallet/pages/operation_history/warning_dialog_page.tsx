// The notice that can stand before the history. Ends with true when the customer has read it.
import type { ComponentChildren } from 'preact';
import { Platform } from '~/host/platform';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { L10n } from '~/ravel_app/localization/l10n';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import css from './history_sheet.module.css';
import { agree, showNoMore } from './warning_choices';

export class WarningDialogPage extends UnSubscriber(L10n(State)) {
  private readonly platform = Injector.get(Platform);
  private readonly agreement = new FormControl(this.platform.preferences.get(agree) === true);
  private readonly showNoMore = new FormControl(this.platform.preferences.get(showNoMore) === true);

  override initState(): void {
    super.initState();
    this.subscriptions.add(this.agreement.valueChanges.subscribe(() => this.redraw()));
  }

  build(): ComponentChildren {
    const text = (key: string) => this.l10n(`cbrpm_history.warnModal.${key}`);
    return (
      <div class={css.sheet}>
        <h1 class={css.text}>{text('title')}</h1>
        <UiCheckbox control={this.agreement}>{text('agreement')}</UiCheckbox>
        <UiCheckbox control={this.showNoMore}>{text('showNoMore')}</UiCheckbox>
        <UiButton variant="accept" onPressed={this.agreement.value ? this.accept : undefined}>
          {text('acceptBtn')}
        </UiButton>
      </div>
    );
  }

  private readonly accept = (): void => {
    this.platform.setPreference(agree, true);
    this.platform.setPreference(showNoMore, this.showNoMore.value === true);
    routeOf(this)?.close(true);
  };
}
