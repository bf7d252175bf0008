// Texts of the wallet's top-up.
export const texts = {
  page: 'walletReplenishment',
  title: 'Пополнение',
  historyTitle: 'Пополнение счета цифрового рубля',
  accountNumber: 'Счет списания',
  payeeWalletNumber: 'Счет зачисления',
  wallet_id_name: 'Идентификатор счета цифрового рубля получателя',
  wallet_account_name: 'Номер счета цифрового рубля получателя',
  purpose: 'Назначение платежа',
  purposeInitText: 'Перевод собственных денежных средств',
  view: { successText: 'Пополнение выполнено' },
  history_view: {
    counterpartyBankName: 'Банк плательщика',
    counterpartyAccount: 'Счет списания',
    intermediaryName: 'Банк отправителя',
    senderBankName: 'Банк отправителя',
  },
  errors: {
    'accountNumber.account_nullable': 'Выберите счет списания',
    'amount.not_enough_money': 'Недостаточно средств для совершения операции',
    'amount.D008': 'Не удалось выполнить операцию. Обратитесь в банк для решения вопроса.',
  },
};
