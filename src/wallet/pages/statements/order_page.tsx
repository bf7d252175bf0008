// The base class of the pages on which the customer orders a statement.
import type { ComponentChildren } from 'preact';
import { PetitionForm } from '~/morvel_core/petitions/petition_form';
import type { CbrPm } from '~/morvel_core/product/cbr_pm';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { BLocBuilder } from '~/ravel_app/async_page/bloc';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { State } from '~/toolkit/state';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { orderStatement } from './order_statement';

/** A subclass declares a `PetitionField` for each field of its document, and returns the inputs from `buildFields`. */
export abstract class OrderPage extends PetitionForm(State) {
  readonly busy = new FormControl(false);
  blocs = () => [new OrderView(this)];

  abstract buildFields(): ComponentChildren;

  get code(): string {
    return String(this.data.code);
  }

  get wallet(): CbrPm | undefined {
    return Injector.get(WalletState).getLastWalletState();
  }

  override initState(): void {
    super.initState();
    this.setTitle(this.l10n('title'));
  }

  onInitPage(): void {}

  override serializeFields(): Dictionary {
    const fingerprint = Injector.get(WalletState).identity.getFingerprint();
    return dictionary(super.serializeFields(), { docName: this.l10n('docName'), fingerprint });
  }

  readonly order = (): void => orderStatement(this, this.busy);
}

class OrderView extends BLocBuilder<OrderPage> {
  build(): ComponentChildren {
    const { state } = this;
    if (!state.wallet) return null;
    const buttons = (
      <>
        <UiErrors theme={{ hideEmpty: true, showAll: true }} />
        <UiButton loading={state.busy} onPressed={state.order}>
          {state.l10n('btnSave')}
        </UiButton>
      </>
    );
    return <FormDocumentScaffold buttons={buttons}>{state.buildFields()}</FormDocumentScaffold>;
  }
}
