// Texts of the withdrawal from the wallet.
export const texts = {
  page: 'walletSell',
  title: 'Вывод',
  historyTitle: 'Вывод средств со счета цифрового рубля',
  ulHistoryTitle: 'Вывод средств по счету цифрового рубля',
  payerAccount: 'Счет списания',
  payeeAccount: 'Счет зачисления',
  payeeName: 'Получатель',
  payerWalletId: 'Идентификатор счета цифрового рубля плательщика',
  payerAccountNumber: 'Номер счета цифрового рубля плательщика',
  purpose: 'Назначение платежа',
  purposeInitText: 'Перевод собственных денежных средств',
  view: { successText: 'Вывод выполнен' },
  history_view: {
    intermediaryName: 'Банк плательщика',
    payeeAccountNumber: 'Номер счета получателя',
    payeeName: 'Наименование получателя',
    payeeBankBic: 'БИК банка получателя',
    counterpartyAccount: 'Счет списания',
    counterpartyBankName: 'Банк получателя',
    counterpartyBankBic: 'Бик банка получателя',
    purpose: 'Назначение',
  },
  errors: {
    'payeeAccount.account_nullable': 'Выберите счет зачисления',
    'amount.not_enough_money': 'Недостаточно средств для совершения операции',
  },
};
