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

/** The fields that the list's entries and the document itself have in common. */
type Order = { readonly state?: string | undefined; readonly availableActions?: readonly string[] };

/**
 * For a state that isn't in `orderStates`, returns "UNSIGNED" if the customer can still sign the order, because it was
 * never confirmed. Otherwise returns "ACCEPTED", because the bank is working on the order.
 */
export function orderState({ state = '', availableActions = [] }: Order): OrderState {
  const known = Object.keys(orderStates) as OrderState[];
  const fallback = availableActions.includes('canSign') ? 'UNSIGNED' : 'ACCEPTED';
  return known.find((name) => name === state.toUpperCase()) ?? fallback;
}
