// Elements that the shell or a module can draw in its own way.
import { type ComponentChildren, type ComponentType, h } from 'preact';
import { Injector } from '~/ravel_app/injector/injector';
import { type Provider, provide, serviceKey } from '~/ravel_app/injector/provider';
import type { AbstractClass } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

type Element = AbstractClass<State> | ((props: never) => ComponentChildren);
type PropsOf<E> = E extends AbstractClass<{ props: infer P }> ? P : E extends (props: infer P) => unknown ? P : never;

const keyOf = (name: string) => serviceKey<ComponentType<object>>(name);

/**
 * `export const UiSelect = replaceable('UiSelect', OwnSelect)` stands in a page like `OwnSelect` itself. Where the
 * application provides another element under the name, that is drawn in its place, with the same props. It is no class:
 * ask for `OwnSelect` where one is needed.
 */
export function replaceable<const N extends string, C extends Element>(name: N, Own: C) {
  const key = keyOf(name);
  const Chosen = (props: object) => h(Injector.find(key) ?? (Own as ComponentType<object>), props);
  return Object.assign(Chosen, { elementName: name }) as unknown as C & { readonly elementName: N };
}

/** A provider of such an element. The type is all it needs: `replaceElement<typeof UiSelect>('UiSelect', Own)`. */
export function replaceElement<E extends { readonly elementName: string }>(
  name: E['elementName'],
  element: ComponentType<PropsOf<E>>,
): Provider {
  return provide(keyOf(name), () => element as ComponentType<object>);
}
