// Texts that can be needed on any page of the wallet: they are there from the start. What only some pages show stands
// in the tables beside this one, which come with those pages.
import { errorTexts } from './errors';

export const baseTexts = {
  errors: errorTexts,
  purposeHint: 'Осталось {count} символов',
  wallet_access_contract_appName: 'мобильное приложение',
  unmappedError: 'Произошла ошибка. Попробуйте еще раз.',
  wallet_name: 'Счет цифрового рубля',
  walletActivePeriod: 'Закрыт&nbps;{to}',
  wallet_id_name: 'Идентификатор счета цифрового рубля',
  wallet_account_name: 'Номер счета цифрового рубля',
  wallet_zero_fee: 'Комиссия 0.00 ₽',
  actual_balance_template: 'Баланс актуален на {date}',
  balance_unknown: 'Баланс пока неизвестен',
  confirmSms: { title: '' },
  wallet_details: { copied: 'Счет цифрового рубля скопирован в буфер' },
  productSelect: { updating: 'Обновление', update: 'Обновить' },
  cbrpm_history: { searchPlaceholder: 'Поиск' },
  finance: {
    cbr_pm_last_update_time: 'Баланс актуален на {date}',
    cbr_pm_balance: 'Баланс средств',
    cbr_pm_balance_blocked: 'Заблокировано',
    cbr_pm_avail_balance: 'Доступно',
  },
  operation: { orderNotice: 'Заказать распоряжение', reports: 'Справки', docName: 'Распоряжение' },
};
