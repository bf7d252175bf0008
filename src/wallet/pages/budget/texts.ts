// Texts of the choice of a payment to the budget.
export const budgetTexts = {
  budget: { title: 'Новый перевод', by_uin: 'В бюджет по УИН', by_requisites: 'По реквизитам' },
};
