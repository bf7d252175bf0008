// Texts for a payee from the phone's contacts or from a QR code.
export const payeeTexts = {
  scanQr: {
    title: 'Сканирование QR-кода',
    errorBuildScanner:
      'Не удалось открыть камеру. Пожалуйста, предоставьте доступ приложению к камере в настройках и повторите попытку.',
    severalBarcodesFound: 'Сфокусируйтесь на одном коде',
  },
  contacts: {
    title: 'Получатель',
    searchPlaceholder: 'Введите номер или имя',
    requestPermission: 'Необходимо дать разрешение на чтение контактов',
    contactsListEmpty: 'Список контактов пуст',
  },
};
