// Texts of the page for payments to the state, such as taxes and fees.
export const budgetTexts = {
  budget: { title: 'Новый перевод', by_uin: 'В бюджет по УИН', by_requisites: 'По реквизитам' },
};
