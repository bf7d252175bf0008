// What the pages of payments say by themselves. A kind of payment that says it otherwise has its own text.
export const paymentTexts = {
  amount: 'Сумма',
  amountPlaceholder: '0.00',
  btnSave: 'Продолжить',
  contactRefused: 'По телефону этого контакта перевести нельзя',
  confirmation: 'Подтверждение',
  confirmButtonLabel: 'Подтвердить',
  btnNextRoute: 'Готово',
  pickContact: 'Выбрать из контактов',
  view: {
    detailBlockHeader: { collapse: 'Информация об операции', expanded: 'Информация об операции' },
    state: 'Состояние платежа: {state}',
    unknownState: 'Состояние платежа неизвестно',
  },
  history_view: {
    title: 'Сведения о платеже',
    operationType: 'Тип операции',
    dateTime: 'Дата платежа',
    amount: 'Сумма платежа',
    operationId: 'Уникальный идентификатор операции',
  },
  errors: {
    'common.wallet_missing': 'Счет цифрового рубля не найден',
    'common.wallet_blocked': 'Счет цифрового рубля заблокирован, операция невозможна',
    'common.wallet_close': 'Счет цифрового рубля закрыт, операция невозможна',
    'common.cert_revoked': 'Сертификат аннулирован, операция невозможна',
    'amount.nullable': 'Введите сумму',
  },
};
