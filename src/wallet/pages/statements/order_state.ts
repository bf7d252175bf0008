// The state of an order, as shown in the list and on the order's own page.

/** The text that customers see for each state. All keys except "UNSIGNED" are the bank's names of the states. */
export const orderStates = {
  PROCESSED: 'Готово',
  ACCEPTED: 'Ожидание',
  UNSIGNED: 'Не подтверждено',
  REJECTED: 'Отказано',
  CANCELLED: 'Аннулировано',
  REVOKED: 'Отозвано',
};
type OrderState = keyof typeof orderStates;

/** The fields that an entry of the list and the order's own document have in common. */
type Order = { readonly state?: string | undefined; readonly availableActions?: readonly string[] };

/**
 * Returns the order's state as a key of `orderStates`. The bank also has other states. If it sends one of them, the
 * result is "UNSIGNED" if the customer still has to confirm the order, and otherwise "ACCEPTED", because the bank is
 * working on the order.
 */
export function orderState({ state = '', availableActions = [] }: Order): OrderState {
  const known = Object.keys(orderStates) as OrderState[];
  const fallback = availableActions.includes('canSign') ? 'UNSIGNED' : 'ACCEPTED';
  return known.find((name) => name === state.toUpperCase()) ?? fallback;
}
