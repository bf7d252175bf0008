// Texts of the wallet's history, its sheets, and the page of a single operation.
export const historyTexts = {
  page: 'operation_history',
  payed: 'Оплачен',
  wallet_transfer: {
    wallet_agreement: 'Заявление на открытие счета цифрового рубля',
    wallet_by_phone_transfer: 'Перевод по номеру телефона',
    wallet_replenishment: 'Пополнение',
    wallet_to_wallet_transfer: 'Перевод на другой счет цифрового рубля',
    wallet_sell: 'Обмен на безналичные рубли',
    /** Shown for types of operations that the module doesn't know. */
    otherOperation: 'Операция',
    refund: 'Сделать возврат',
    operation_details: 'Сведения о платеже',
    history: 'История операции',
    operation: {
      amount: 'Сумма платежа',
      dateTime: 'Дата платежа',
      currency: 'Валюта',
      operationType: 'Тип операции',
      purpose: 'Назначение платежа',
      counterpartyName: 'Наименование получателя',
      counterpartyBankBic: 'БИК банка получателя',
      counterpartyBankName: 'Название банка получателя',
      counterpartyAccount: 'Счет получателя',
    },
  },
  cbrpm_history: {
    showMore: 'Показать еще',
    notFound: 'Не найдены платежи за данный период',
    header: {
      time: 'Время',
      docType: 'Тип документа',
      counterparty: 'Контрагент',
      purpose: 'Назначение платежа',
      amountAndStatus: 'Сумма/Статус',
    },
    filter: {
      title: 'Фильтры',
      startDate: 'Дата от',
      endDate: 'Дата до',
      buttons: { clean: 'Очистить', apply: 'Применить' },
    },
    warnModal: {
      title: 'Запросить актуальную историю операций',
      agreement: 'Ознакомлен с уведомлением',
      showNoMore: 'Больше не показывать это сообщение',
      acceptBtn: 'Подтвердить',
    },
    operationsDelayModal: {
      text: 'При необходимости запроса истории операций, включающего в себя информацию старше 30 календарных дней от даты направления запроса, информация может быть предоставлена в течение 1 – 2 дней.',
      successText:
        'Запрос истории операций за&nbps;указанный период отправлен.\n\nИстория за&nbps;период будет доступна в&nbps;списке уведомлений.',
      checkbox: 'Согласен',
      acceptBtn: 'Подтвердить',
      doneBtn: 'Готово',
    },
  },
};
