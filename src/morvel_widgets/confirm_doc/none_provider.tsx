// Confirms a document without a code: with a tap, or automatically if the application's settings say so.
import type { ComponentChildren } from 'preact';
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { isOn } from '~/ravel_app/config/config';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiButtons } from '~/ravel_app/controls/ui_button/ui_buttons';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './confirm_doc.module.css';
import { type ProviderProps, SignProviderTheme } from './sign_provider';

export class NoneProvider extends L10n(State<ProviderProps>) {
  private readonly withoutConfirm = !this.props.disableAutoConfirm && isOn('ovant.none.provider.without.confirm');

  override initState(): void {
    super.initState();
    if (this.withoutConfirm) this.sign();
  }

  build(): ComponentChildren {
    const { confirmation, cancel, showTitle } = this.props;
    const { step } = confirmation;
    const style = SignProviderTheme.style(CascadeTheme.of(this, SignProviderTheme));
    if (step.name !== 'entering') {
      return (
        <div class={css.progress} style={style}>
          <StandardProgress />
        </div>
      );
    }
    const { withoutConfirm } = this;
    return (
      <div class={css.confirm} style={style}>
        {showTitle && !withoutConfirm && <b>{this.l10n('loginConfirm.none.title')}</b>}
        {step.errors && (
          <div class={withoutConfirm ? css.title : css.failure} role="alert">
            {this.l10n('loginConfirm.failed')}
          </div>
        )}
        <UiButtons variant="ui_buttons_mobile">
          {!withoutConfirm && <UiButton onPressed={this.sign}>{this.l10n('loginConfirm.btnConfirm')}</UiButton>}
          <UiButton variant="light" onPressed={cancel}>
            {this.l10n('loginConfirm.btnCancel')}
          </UiButton>
        </UiButtons>
      </div>
    );
  }

  private readonly sign = () => this.props.confirmation.sign('');
}
