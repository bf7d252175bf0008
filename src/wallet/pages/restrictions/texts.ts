// Texts of the restrictions page. The names of authorities and documents are keyed by the platform's codes.
export const restrictionsTexts = {
  wallet_restriction: {
    title: 'Активные ограничения',
    none: 'Ограничений нет',
    name: 'Наименование ограничения на счет цифрого рубля',
    governmentTypeTitle: 'Инициатор установки ограничения',
    docName: 'Наименование документа',
    docNumber: 'Номер документа основания',
    governmentDocTypeTitle: 'Тип документа',
    governmentType: {
      FTXS: 'Федеральная налоговая служба (ФНС)',
      FCSS: 'Федеральная таможенная служба (ФТС)',
      FBFS: 'Федеральная служба судебных приставов (ФССП)',
      OTHR: 'Иной ФОИВ',
    },
    governmentDocType: {
      RPOO: 'Решение о приостановлении операций',
      ROOO: 'Решение об отмене приостановлении операций',
      UPOO: 'Уведомление о Приостановлении (отмене Приостановления) или изменении сальдо ЕНС',
      TPOO: 'Решение о приостановлении операций',
      TOOO: 'Решение об отмене приостановлении операций',
      LIMT: 'Иной - ограничение',
      CLIM: 'Иной - отмена ограничения',
    },
    arrest: {
      title: 'Установлен арест на счет цифрового рубля',
      amount: '- Операции приостановлены, заблокированные средства: {amount} рублей',
      governmentType: '- Орган, установивший ограничение: {governmentType}',
      docNumber: '- Номер документа основания: {docNumber}',
    },
  },
};
