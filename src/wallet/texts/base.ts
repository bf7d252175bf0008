// Texts that are needed from the start: those of the wallet's own page, and of anything that can open over it. Texts of
// single pages are in the folders of these pages and are loaded with them. All others are in late.ts.
export const baseTexts = {
  unmappedError: 'Произошла ошибка. Попробуйте еще раз.',
  balance_unknown: 'Баланс пока неизвестен',
  wallet_details: { copied: 'Счет цифрового рубля скопирован в буфер' },
  productSelect: { updating: 'Обновление', update: 'Обновить' },
  finance: {
    cbr_pm_last_update_time: 'Баланс актуален на {date}',
    cbr_pm_balance: 'Баланс средств',
    cbr_pm_balance_blocked: 'Заблокировано',
    cbr_pm_avail_balance: 'Доступно',
  },
};
