// Texts of the page that unblocks the wallet.
export const unblockTexts = {
  wallet_unblock: {
    unblockComment: 'Для работы со счетом цифрового рубля необходимо его разблокировать.',
    unblockMessage:
      'После выполнения операции разблокирования счета цифрового рубля, операции по работе с цифровыми рублями будут возобновлены.',
    unblockTitle: 'Разблокирование',
    alert: 'Счет цифрового рубля заблокирован!',
    agreeCheck: 'Подтверждаю',
    acceptButton: 'Разблокировать',
    doneButton: 'Готово',
    cancelButton: 'Отмена',
    processText: 'Изменение статуса счета цифрового рубля',
    doneTextSuccess: 'Счет цифрового рубля разблокирован',
    doneTextError: 'Операция неуспешна',
  },
};
