// Texts for the choice of a payee: the sheets that ask whom to pay and from which account, the phone's contacts, and
// scanned QR codes.
export const transferDialogTexts = {
  cbrpm_transfer_button: 'Со счета цифрового рубля',
  wallet_b2b_redirect_dialog: {
    title: 'По реквизитам',
    toCorporate: 'С расчетного счета',
    toWallet: 'Перевод цифровых рублей',
  },
  cbr_pm_transfer_dialog: { title: 'Выберите тип платежа', toCorporate: 'Контрагенту', toBudget: 'В бюджет' },
  contacts: {
    title: 'Получатель',
    searchPlaceholder: 'Введите номер или имя',
    requestPermission: 'Необходимо дать разрешение на чтение контактов',
    contactsListEmpty: 'Список контактов пуст',
  },
  scanQr: {
    title: 'Сканирование QR-кода',
    errorBuildScanner:
      'Не удалось открыть камеру. Пожалуйста, предоставьте доступ приложению к камере в настройках и повторите попытку.',
    severalBarcodesFound: 'Сфокусируйтесь на одном коде',
  },
};
