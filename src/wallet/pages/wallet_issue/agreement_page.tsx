// The first page for a customer without a wallet. It explains the digital ruble and the steps to open a wallet.
import type { ComponentChildren } from 'preact';
import { CustomerService } from '~/morvel_core/customers/customer_service';
import { PetitionForm } from '~/morvel_core/petitions/petition_form';
import { LoadDataView } from '~/morvel_widgets/load_data_view';
import { BLocBuilder } from '~/ravel_app/async_page/bloc';
import { OnWillPopScope } from '~/ravel_app/async_page/on_will_pop_scope';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { FormControl } from '~/ravel_app/forms/form_control';
import { HtmlText } from '~/ravel_app/html/html_text';
import { Injector } from '~/ravel_app/injector/injector';
import { logNavigationFailure } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import { State } from '~/toolkit/state';
import { agreementPetitionInfo } from '~/wallet/core/wallet/wallet_management';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { openOutside } from '~/wallet/widgets/open_link';
import { StepFrame } from './step_frame';

export class CbrPmAgreementEditPage extends OnWillPopScope(PetitionForm(State)) {
  readonly code = 'wallet_agreement';
  readonly busy = new FormControl(false);
  blocs = () => [new LoadDataView(this), new InformationView(this), new InstructionView(this)];

  override initState(): void {
    super.initState();
    this.setTitle(this.l10n('title'));
  }

  override resolvePetitionInfo() {
    return agreementPetitionInfo(Injector.get(WalletState), this.petitionId);
  }

  /** Companies skip this introduction. When they come back from the next page, this page closes. */
  async onInitPage(): Promise<void> {
    if (!Injector.get(CustomerService).currentCustomer?.isCorporate) {
      this.bloc = InformationView;
      return;
    }
    await this.goToIssue();
    routeOf(this)?.close();
  }

  onWillPopScope(): boolean {
    if (this.currentBloc !== InstructionView) return true;
    this.bloc = InformationView;
    return false;
  }

  readonly gotoRulesCb = (): void => {
    this.bloc = InstructionView;
  };

  readonly followLink = (address?: string) => openOutside(this, address);

  readonly goToIssue = async (): Promise<void> => {
    this.busy.setValue(true);
    const route = `petition/wallet_agreement/issue/${this.petitionId ?? null}`;
    await navigatorOf(this).pushNamed(route).catch(logNavigationFailure);
    this.busy.setValue(false);
  };
}

class InformationView extends BLocBuilder<CbrPmAgreementEditPage> {
  build(): ComponentChildren {
    const { state } = this;
    return (
      <StepFrame button={<UiButton onPressed={state.gotoRulesCb}>Далее</UiButton>}>
        <HtmlText text={state.l10n('info')} onLink={state.followLink} />
      </StepFrame>
    );
  }
}

class InstructionView extends BLocBuilder<CbrPmAgreementEditPage> {
  build(): ComponentChildren {
    const { busy, followLink, goToIssue, l10n } = this.state;
    const button = (
      <UiButton loading={busy} onPressed={goToIssue}>
        Далее
      </UiButton>
    );
    return (
      <StepFrame button={button}>
        <HtmlText text={l10n('onboard.physical')} onLink={followLink} />
      </StepFrame>
    );
  }
}
