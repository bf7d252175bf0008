// Texts of the pages on which the customer enters or chooses the key's password.
export const internalUserTexts = {
  cbr_pm: {
    internal_user: {
      password: 'Введите пароль',
      repeat: 'Повторите пароль',
      forgotten:
        'Забыли пароль? На странице счета откройте «Управление» и перевыпустите сертификат: вы выберете новый пароль.',
      validate: {
        length: 'Длина пароля должна быть более 6 символов',
        letter: 'Пароль должен содержать букву',
        digit: 'Пароль должен содержать цифру',
        special: 'Пароль должен содержать спец.знак',
      },
    },
  },
};
