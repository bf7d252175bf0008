// The state of an order, as shown in the list and on the order's own page.

/** The customer's text for each state. All keys but "UNSIGNED" are the bank's names of the states. */
export const orderStates = {
  PROCESSED: 'Готово',
  ACCEPTED: 'Ожидание',
  UNSIGNED: 'Не подтверждено',
  REJECTED: 'Отказано',
  CANCELLED: 'Аннулировано',
  REVOKED: 'Отозвано',
};
type OrderState = keyof typeof orderStates;

/** The fields that the list's entries and the document itself have in common. */
type Order = { readonly state?: string | undefined; readonly availableActions?: readonly string[] };

/**
 * Orders in any other state are pending. If the customer can still sign an order, it was never confirmed, and the bank
 * isn't working on it.
 */
export function orderState({ state = '', availableActions = [] }: Order): OrderState {
  const known = Object.keys(orderStates) as OrderState[];
  const unnamed = availableActions.includes('canSign') ? 'UNSIGNED' : 'ACCEPTED';
  return known.find((name) => name === state.toUpperCase()) ?? unnamed;
}
