// How far an order is, in the list as on its own page.

/** What the customer reads, mostly by the bank's name of the state. */
export const orderStates = {
  PROCESSED: 'Готово',
  ACCEPTED: 'Ожидание',
  UNSIGNED: 'Не подтверждено',
  REJECTED: 'Отказано',
  CANCELLED: 'Аннулировано',
  REVOKED: 'Отозвано',
};
type OrderState = keyof typeof orderStates;

/** As both the list and the document itself come from the bank. */
type Order = { readonly state?: string | undefined; readonly availableActions?: readonly string[] };

/** The bank also has orders that were never confirmed: nobody works on these. */
export function orderState({ state = '', availableActions = [] }: Order): OrderState {
  const known = Object.keys(orderStates) as OrderState[];
  const unnamed = availableActions.includes('canSign') ? 'UNSIGNED' : 'ACCEPTED';
  return known.find((name) => name === state.toUpperCase()) ?? unnamed;
}
