// Elements that the shell or a module can replace with an element of its own.
import { type ComponentChildren, type ComponentType, h } from 'preact';
import { Injector } from '~/ravel_app/injector/injector';
import { type Provider, provide, serviceKey } from '~/ravel_app/injector/provider';
import type { AbstractClass } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

type Element = AbstractClass<State> | ((props: never) => ComponentChildren);
type PropsOf<E> = E extends AbstractClass<{ props: infer P }> ? P : E extends (props: infer P) => unknown ? P : never;

const keyOf = (name: string) => serviceKey<ComponentType<object>>(name);

/**
 * Makes an element replaceable: `export const UiSelect = replaceable('UiSelect', DefaultSelect)`. Pages use `UiSelect`
 * just like `DefaultSelect`. If the application provides another element under this name, that element is rendered
 * instead, with the same props. `UiSelect` is a function: where a class is needed, such as with `instanceof`, use
 * `DefaultSelect`.
 */
export function replaceable<const N extends string, C extends Element>(name: N, DefaultElement: C) {
  const key = keyOf(name);
  const CurrentElement = (props: object) => h(Injector.find(key) ?? (DefaultElement as ComponentType<object>), props);
  return Object.assign(CurrentElement, { elementName: name }) as unknown as C & { readonly elementName: N };
}

/**
 * Provides a replacement for a replaceable element. Import only the type of the replaceable element, and not its code:
 * `replaceElement<typeof UiSelect>('UiSelect', CustomSelect)`
 */
export function replaceElement<E extends { readonly elementName: string }>(
  name: E['elementName'],
  element: ComponentType<PropsOf<E>>,
): Provider {
  return provide(keyOf(name), () => element as ComponentType<object>);
}
