// The mark by which test tools find a control, whatever it is called for the customer.
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';

type Marker = (kind: string, name?: string) => Readonly<Record<string, string>>;

/** An application with test tools of its own can provide other marks. */
export const SemanticWrapper = serviceKey<Marker>('semanticWrapper');

const usual: Marker = (kind, name) => ({ 'data-element': name === undefined ? kind : `${kind}_${name}` });

/** For the node that is tapped or typed into: `data-element="ui_input_amount"`, or only the kind without a name. */
export const automationHook: Marker = (kind, name) => (Injector.find(SemanticWrapper) ?? usual)(kind, name);
