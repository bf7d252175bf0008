// Texts of the wallet's page and card.
export const detailsTexts = {
  cbr_pm_details: {
    title: 'Цифровой рубль',
    walletName: 'Счет цифрового рубля',
    amount: 'Сумма',
    amountAvailable: 'Доступно',
    openIssued: 'Доступ ограничен',
    balance: 'Баланс средств',
    updateTime: 'Баланс актуален на',
    accountNumber: 'Номер счета цифрового рубля',
    blockedAmount: 'Заблокировано',
    information: 'Информация',
    notifications: 'Уведомления',
    certificate: 'О сертификате',
    tabs: {
      actions: 'Действия',
      history: 'История',
      autopayments: 'Автопереводы',
      providing: 'Заказ справок',
      manage: 'Управление',
      auth: 'Согласия',
    },
    settings: {
      block: 'Заблокировать',
      unblock: 'Разблокировать',
      close: 'Закрыть',
      terminate: 'Прекратить доступ',
      reg_data: 'Изменение реквизитов клиента',
      reissue: 'Перевыпустить сертификат',
      revoke: 'Отзыв сертификата',
    },
  },
};
