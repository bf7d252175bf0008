// Defines the monthly transfer as a kind of payment.
import { dayText } from './day_text';
import { PeriodicTransferEditPage } from './periodic_edit_page';
import { plannedTransfer } from './planned_transfer';
import { periodicTexts as texts } from './texts';

export const walletPeriodicTransferModule = plannedTransfer({
  EditPage: PeriodicTransferEditPage,
  texts,
  walletFaults: [],
  when: [{ label: 'dayOfMonth', value: (fields, l10n) => dayText(fields.dayOfMonth, l10n) ?? '' }],
});
