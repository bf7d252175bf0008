// Attributes by which test tools find a control, even if its visible text changes.
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';

type Marker = (kind: string, name?: string) => Readonly<Record<string, string>>;

/**
 * Optional service that replaces `data-element` with other attributes, for applications whose test tools need those.
 */
export const SemanticWrapper = serviceKey<Marker>('semanticWrapper');

const defaultHook: Marker = (kind, name) => ({ 'data-element': name === undefined ? kind : `${kind}_${name}` });

/**
 * Returns the attributes that identify a control: `data-element="ui_input_amount"` for the `ui_input` with the name
 * "amount", `data-element="ui_input"` for one without a name.
 */
export const automationAttributes: Marker = (kind, name) => (Injector.find(SemanticWrapper) ?? defaultHook)(kind, name);
