// The views in which the customer agrees to the contract of a new account, or to getting access to an existing account.
import type { ComponentChildren } from 'preact';
import { Device } from '~/host/device';
import { WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { BLocBuilder } from '~/ravel_app/async_page/bloc';
import { Config } from '~/ravel_app/config/config';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { HtmlText } from '~/ravel_app/html/html_text';
import { Injector } from '~/ravel_app/injector/injector';
import type { CbrPmIssue } from './issue_page';
import { openRules } from './open_rules';
import { StepFrame } from './step_frame';

abstract class ContractView extends BLocBuilder<CbrPmIssue> {
  readonly frame: 'card' | 'document' = 'card';

  abstract contract(): ComponentChildren;
  abstract consent(): string;

  build(): ComponentChildren {
    const { accept, agree, busy } = this.state;
    const button = (
      <>
        <UiErrors theme={{ hideEmpty: true }} />
        <UiButton loading={busy} onPressed={agree}>
          Далее
        </UiButton>
      </>
    );
    return (
      <StepFrame frame={this.frame} button={button}>
        {this.contract()}
        <WidgetBlock name="accept">
          <UiCheckbox name="accept" control={accept}>
            {this.consent()}
          </UiCheckbox>
        </WidgetBlock>
      </StepFrame>
    );
  }
}

export class AccessContractView extends ContractView {
  contract(): ComponentChildren {
    const { customer, l10n } = this.state;
    const args = {
      mobile: Injector.get(Device).name,
      appName: l10n('wallet_access_contract_appName'),
      bankName: this.state.l10nOptional('wallet_access_contract_bankName') ?? l10n('bankName'),
    };
    const text = customer?.isCorporate ? 'wallet_access_contract_corporate' : 'wallet_access_contract';
    return <HtmlText text={l10n(text)} args={args} onLink={(address) => openRules(this.state, address)} />;
  }

  consent(): string {
    return this.state.l10n('wallet_access_agree_checkbox');
  }
}

export class IssueContractView extends ContractView {
  override readonly frame = 'document';

  contract(): ComponentChildren {
    const open = () => openRules(this.state, Injector.get(Config).get('wallet.account_contract_url'));
    return <HtmlText text="<p><a>Договор счета цифрового рубля</a></p>" onLink={open} />;
  }

  consent(): string {
    return 'С условиями договора ознакомлен(а) и согласен(на)';
  }
}
