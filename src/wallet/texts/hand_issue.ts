// Texts of the page that installs certificates issued by hand.
export const handIssueTexts = {
  hand_issue_certificate: {
    requestSent: 'Запрос на выпуск сертификатов отправлен',
    doneBtn: 'Готово',
    installPageTitle: 'Установка сертификатов',
    installPageProgressText: 'Идет процесс установки сертификатов',
  },
};
