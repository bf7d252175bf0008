// Texts of the sheets about payments that look like fraud.
export const fraudTexts = {
  fraud_acknowledge: {
    title: 'Продолжить подозрительную операцию?',
    text: 'На реквизиты получателя поступали жалобы, это может быть мошенничество. Нажимая «Продолжить», вы берете риски на себя',
    acceptBtn: 'Продолжить',
    cancelBtn: 'Отменить',
  },
  fraud_error_dialog: { text: 'Произошла ошибка. Попробуйте позднее', acceptBtn: 'Ок' },
};
