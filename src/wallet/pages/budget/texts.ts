// Texts of the page that offers payments to the state.
export const budgetTexts = {
  budget: { title: 'Новый перевод', by_uin: 'В бюджет по УИН', by_requisites: 'По реквизитам' },
};
