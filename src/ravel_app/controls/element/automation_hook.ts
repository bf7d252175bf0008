// The mark by which test tools find a control, whatever it is called for the customer.

/** For the node that is tapped or typed into: `data-element="ui_input_amount"`, or only the kind without a name. */
export function automationHook(kind: string, name?: string): { 'data-element': string } {
  return { 'data-element': name === undefined ? kind : `${kind}_${name}` };
}
