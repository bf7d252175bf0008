// Orders a statement: saves the order, signs it with the wallet's key, and has the customer confirm it.
import { concatMap, finalize } from 'rxjs';
import type { PetitionForm } from '~/morvel_core/petitions/petition_form';
import { ConfirmDoc } from '~/morvel_widgets/confirm_doc/confirm_doc';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { signDocument } from '~/wallet/core/history/order_reports';
import { cbrMapErrors } from '~/wallet/core/platform/wallet_errors';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import { replacePage } from '~/wallet/widgets/open_page';

/** After a success, the result page replaces the form's page. Errors are shown in the form. */
export function orderStatement(form: PetitionForm, busy: FormControl<boolean>): void {
  busy.setValue(true);
  const wallet = Injector.get(WalletState);
  const order = form.doSave().pipe(
    concatMap((petitionId) => signDocument(wallet, form.code, petitionId)),
    concatMap((isAccepted) => confirm(form, isAccepted)),
    finalize(() => busy.setValue(false)),
  );
  const showFailure = (failure: unknown) => {
    // Clears the errors that `doSave` has already shown. Otherwise they would appear twice.
    form.clearErrors();
    form.rejectArr(cbrMapErrors(failure, { rewriteField: true }));
  };
  form.subscriptions.add(order.subscribe({ error: showFailure }));
}

async function confirm(form: PetitionForm, isAccepted: boolean): Promise<void> {
  if (!isAccepted) throw new Error('The bank did not accept the signed order of a statement');
  const { petitionId: documentId, code: typeCode } = form;
  let isConfirmed = false;
  const onSuccess = () => {
    isConfirmed = true;
  };
  const successText = form.l10nOptional('successText');
  await ConfirmDoc.open(form, { documentId, typeCode, successText, onSuccess });
  if (!isConfirmed) return;
  const walletId = encodeURIComponent(Injector.get(WalletState).getLastWalletState()?.id ?? '');
  // Wait for the result page, so that the button stays busy while that page opens.
  await replacePage(form, `petition/${typeCode}/view/${walletId}`);
}
