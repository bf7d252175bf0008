// Texts of the sheet that asks who is to be paid, and from what.
export const transferDialogTexts = {
  cbrpm_transfer_button: 'Со счета цифрового рубля',
  wallet_b2b_redirect_dialog: {
    title: 'По реквизитам',
    toCorporate: 'С расчетного счета',
    toWallet: 'Перевод цифровых рублей',
  },
  cbr_pm_transfer_dialog: { title: 'Выберите тип платежа', toCorporate: 'Контрагенту', toBudget: 'В бюджет' },
};
