// Texts of the pages for closing the wallet. Some texts are used only by pages that other applications add.
const warning =
  '<p>Ваш счет будет заблокирован и&nbps;затем закрыт.</p><p>После выполнения закрытия счета цифрового рубля, операции с&nbps;цифровыми рублями будут недоступны. Получение информации по&nbps;операциям будет невозможно. Возобновление доступа к&nbps;данному счету цифрового рубля будет невозможно.</p>';
const preparation =
  '<p>Перед закрытием счета цифрового рубля необходимо вывести имеющиеся средства.</p><p>Актуализируйте остаток на&nbps;счете цифрового рубля.</p>';

export const texts = {
  title: 'Закрыть',
  closeMessage: `${warning}<p>Все автопереводы будут аннулированы.</p>${preparation}`,
  closeMessage_corporate: `${warning}${preparation}`,
  wallet: 'Счет цифрового рубля * {lastDigitsOfNumber}',
  outBalance: 'Вывести средства',
  confirmMessage:
    'Подтверждаю, что&nbps;предупрежден о&nbps;невозможности проведения операций со&nbps;счетом цифрового рубля и&nbps;о&nbps;невозможности возобновления доступа к&nbps;данному счету цифрового рубля.',
  blockButton: 'Заблокировать',
  closeButton: 'Закрыть',
  cancelButton: 'Отмена',
  confirmButtonLabel: 'Подтвердить',
  closeTitle: 'Закрытие',
  alert: 'Обратите внимание!',
  agreeCheck: 'Продолжить',
  accountSelector: { header: 'Счет зачисления', accountNumberLabel: 'Номер счета' },
  addAccountBtn: 'Выберите счет зачисления',
  from: 'Откуда',
  to: 'Куда',
  participantId: 'Идентификатор отправителя',
  walletId: 'Идентификатор счета цифрового рубля',
  payerWalletNumber: 'Со счета цифрового рубля',
  payeeAccount: 'Счет зачисления',
  payeeName: 'Получатель',
  amount: 'Сумма',
  feeAmount: 'Комиссия',
  btnSave: 'Продолжить',
  btnNextRoute: 'Готово',
  view: {
    title: 'Закрытие',
    successText: 'Счет цифрового рубля успешно закрыт',
    doneButton: 'Готово',
    detailBlockHeader: { collapse: 'Информация об операции', expanded: 'Информация об операции' },
  },
  unknown: 'Неизвестно, закрыт ли счет: банк не ответил. Посмотрите его состояние позже.',
  errors: {
    'accept.nullable': 'Необходимо подтверждение',
    'accept.wait': 'Дождитесь актуализации остатков',
    'payout.not_zero': 'Выведите средства',
    'balance.not_actualized': 'Необходимо актуализировать остаток',
    unmappedError: 'Ошибка закрытия кошелька',
  },
};
