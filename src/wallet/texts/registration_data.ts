// Texts for the change of the customer's phone numbers and addresses, and for their confirmation.
export const registrationDataTexts = {
  wallet_change_registration_data: { btnSave: 'Продолжить', phone: 'Номер телефона' },
  wallet_otp_confirm: {
    phone: {
      title: 'Подтверждение номера телефона',
      message: 'На номер мобильного телефона {phone} отправлено SMS с кодом № {otpNumber}',
      messageWithoutNumber: 'На номер мобильного телефона {phone} отправлено SMS с кодом',
      codeLabel: 'Введите код подтверждения',
      workingTimer: 'Время действия кода:',
      cancelTimer: 'Запросить новый код',
      btnConfirm: 'Подтвердить',
      btnCancel: 'Отмена',
      enterSms: 'Пожалуйста, введите SMS-код',
    },
    email: {
      title: 'Подтверждение адреса электронной почты',
      message: 'На указанную почту отправлено письмо. Перейдите по ссылке внутри письма для подтверждения',
      btnCancel: 'Отмена',
      loading: 'Загрузка',
    },
  },
};
