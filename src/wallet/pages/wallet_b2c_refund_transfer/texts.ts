// Texts of the refund of a payment.
export const texts = {
  page: 'walletC2bTransfer',
  title: 'Возврат',
  confirmation: 'Возврат',
  payerWalletNumber: 'Со счета цифрового рубля',
  payerWalletId: 'Идентификатор счета цифрового рубля плательщика',
  payerAccountNumber: 'Номер счета цифрового рубля плательщика',
  destinationWalletId: 'Идентификатор счета цифрового рубля получателя',
  payeeAccountNumber: 'Номер счета цифрового рубля получателя',
  payeeName: 'Получатель',
  purpose: 'Назначение платежа',
  operationId: 'Уникальный идентификатор операции',
  view: { successText: 'Возврат выполнен' },
  history_view: {
    counterpartyName: 'Наименование получателя',
    intermediaryName: 'Банк плательщика',
    merchantName: 'Наименование ТСП',
  },
  errors: {
    'purpose.nullable': 'Введите назначение',
    'payee.nullable': 'Введите корректный номер счета',
    'payeeName.nullable': 'Введите наименование получателя',
  },
};
