// Texts that are loaded before any page opens. The page with the wallet's balance, `cbr_pm/details`, needs them,
// because it can open before the texts in `deferred.ts` are loaded. Texts that only one page needs are loaded with that
// page: those of `cbr_pm/details` are in `details.ts`, all others in the page's own folder.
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
