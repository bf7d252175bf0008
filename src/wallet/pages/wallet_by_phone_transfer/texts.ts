// Texts of the transfer to a person.
export const texts = {
  page: 'walletByPhoneTransfer',
  title: 'Перевод',
  payerWalletNumber: 'Счет списания',
  payee: 'Получатель средств',
  payeeHint: 'Номер телефона или номер счета цифрового рубля получателя средств',
  payeePlaceholder: 'Не выбрано',
  purpose: 'Сообщение получателю',
  // What a new transfer begins with.
  purposeInitText: '',
  view: { successText: 'Перевод выполнен' },
  payerWalletId: 'Идентификатор счета цифрового рубля плательщика',
  payerAccountNumber: 'Номер счета цифрового рубля плательщика',
  payeeAccountNumber: 'Номер счета цифрового рубля получателя',
  destinationWalletId: 'Идентификатор счета цифрового рубля получателя',
  payeeName: 'Получатель',
  history_view: {
    inTitle: 'Поступление',
    outTitle: 'Перевод',
    payerWalletNumber: 'Номер счета цифрового рубля плательщика',
    counterpartyBankName: 'Банк плательщика',
    purpose: 'Сообщение получателю',
    counterpartyName: 'Наименование плательщика',
    counterpartyInName: 'Наименование получателя',
  },
  errors: {
    'amount.not_enough_money': 'Недостаточно средств для совершения операции',
    'payee.payee_nullable': 'Укажите номер счета получателя или телефон',
    'payee.phone_format': 'Неправильно указан телефон получателя',
    'payee.account_format': 'Неправильно указан номер счета получателя',
    // The bank's.
    'purpose.nullable': 'Введите назначение',
    'common.L011': 'Невозможно совершить перевод на указанный счет цифрового рубля',
    'common.D033': 'Невозможно совершить перевод на указанный счет цифрового рубля',
    'common.D034': 'Невозможно совершить перевод на указанный счет цифрового рубля',
  },
};
