// Texts of the notifications.
export const notificationsTexts = {
  notifications: {
    title: 'Уведомления',
    untitled: 'Уведомление',
    readAll: 'Прочитать все',
    unread: 'Непрочитанное',
    filter: { date: 'Дата от - до' },
    unreadButton: 'Отметить как непрочитанное',
    not_found: 'Уведомления не найдены',
  },
  to_document_button: 'Перейти к документу',
  to_periodic_button: 'Перейти к регулярному платежу',
};
