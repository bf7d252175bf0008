// Attributes by which test tools find a control, even if its visible text changes.
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';

type Marker = (kind: string, name?: string) => Readonly<Record<string, string>>;

/** Optional service for applications whose test tools look for other attributes. */
export const SemanticWrapper = serviceKey<Marker>('semanticWrapper');

const defaultHook: Marker = (kind, name) => ({ 'data-element': name === undefined ? kind : `${kind}_${name}` });

/**
 * Returns the attributes for the node that is tapped or typed into: `data-element="ui_input_amount"`, or
 * `data-element="ui_input"` for a control without a name.
 */
export const automationAttributes: Marker = (kind, name) => (Injector.find(SemanticWrapper) ?? defaultHook)(kind, name);
