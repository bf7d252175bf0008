// Texts of the page with older history.
export const operationsArchiveTexts = {
  operations_archive: {
    headerTitle: 'История операций',
    title: 'История за период: {startDate} - {endDate} по счету цифрового рубля',
    openingBalance: 'Баланс на начало периода: ',
    outgoingBalance: 'Баланс на конец периода: ',
    detailed: {
      openingBalance: 'Баланс на начало периода',
      outgoingBalance: 'Баланс на конец периода',
      credit: 'Списания',
      debit: 'Поступления',
      outcomeCountIncomeCount: 'Списания/поступления',
    },
  },
};
