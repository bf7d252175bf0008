// Texts that are needed from the start: those of the wallet's own page and of everything that can open over it. The
// texts of each other page are in the folder of that page and are loaded with it. Texts that these pages share are in
// `deferred.ts`.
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
