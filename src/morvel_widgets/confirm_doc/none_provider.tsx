// Confirming a document without a code: with a tap, or at once where the application is set so.
import type { ComponentChildren } from 'preact';
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { isOn } from '~/ravel_app/config/config';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiButtons } from '~/ravel_app/controls/ui_button/ui_buttons';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import css from './confirm_doc.module.css';
import type { ProviderProps } from './confirmation';

export class NoneProvider extends L10n(State<ProviderProps>) {
  private readonly withoutConfirm = isOn('ovant.none.provider.without.confirm');

  override initState(): void {
    super.initState();
    if (this.withoutConfirm) this.sign();
  }

  build(): ComponentChildren {
    const { confirmation, cancel } = this.props;
    const { step } = confirmation;
    if (step.name !== 'entering') return <StandardProgress />;
    return (
      <div class={css.confirm}>
        {step.errors && <UiErrors errors={[this.l10n('loginConfirm.failed')]} variant="center_error" />}
        <UiButtons>
          {!this.withoutConfirm && <UiButton onPressed={this.sign}>{this.l10n('loginConfirm.btnConfirm')}</UiButton>}
          <UiButton variant="light" onPressed={cancel}>
            {this.l10n('loginConfirm.btnCancel')}
          </UiButton>
        </UiButtons>
      </div>
    );
  }

  private readonly sign = () => this.props.confirmation.sign('');
}
