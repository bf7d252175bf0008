// Texts that several of the wallet's pages share. They are loaded after the start. Only the page with the wallet's
// balance, `cbr_pm/details`, opens without waiting for them.
import { errorTexts } from './errors';

export const deferredTexts = {
  errors: errorTexts,
  purposeHint: 'Осталось {count} символов',
  wallet_access_contract_appName: 'мобильное приложение',
  wallet_name: 'Счет цифрового рубля',
  walletActivePeriod: 'Закрыт&nbps;{to}',
  wallet_id_name: 'Идентификатор счета цифрового рубля',
  wallet_account_name: 'Номер счета цифрового рубля',
  wallet_zero_fee: 'Комиссия 0.00 ₽',
  actual_balance_template: 'Баланс актуален на {date}',
  confirmSms: { title: '' },
  cbrpm_history: { searchPlaceholder: 'Поиск' },
  operation: { orderNotice: 'Заказать распоряжение', reports: 'Справки', docName: 'Распоряжение' },
};
