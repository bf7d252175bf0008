// Attributes by which test tools find a control, independent of its visible text.
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';

type Marker = (kind: string, name?: string) => Readonly<Record<string, string>>;

/** Optional service. An application whose test tools look for other attributes can provide them here. */
export const SemanticWrapper = serviceKey<Marker>('semanticWrapper');

const usual: Marker = (kind, name) => ({ 'data-element': name === undefined ? kind : `${kind}_${name}` });

/**
 * Attributes for the node that is tapped or typed into: `data-element="ui_input_amount"`, or `data-element="ui_input"`
 * for a control without a name.
 */
export const automationHook: Marker = (kind, name) => (Injector.find(SemanticWrapper) ?? usual)(kind, name);
