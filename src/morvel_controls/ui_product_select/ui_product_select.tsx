// The field in which the customer chooses one of the bank's products. The shell draws it.
import type { ComponentType } from 'preact';
import type { Product } from '~/morvel_core/product/product';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import type { ThemeKey } from '~/ravel_app/themes/cascade_theme';

export type ProductSelectProps = ThemeKey & {
  /** Holds one of the items themselves: they are compared by identity. */
  control: FormControl<Product>;
  /** Offered in this order. */
  items: FormControl<readonly Product[]>;
  enabled?: boolean;
  /** Shown while nothing is chosen. */
  placeholder?: string;
};

/** The shell provides its look: `provide('UiProductSelect', () => VeskFlUiProductSelect)`. */
export function UiProductSelect(props: ProductSelectProps) {
  const Look = Injector.get<ComponentType<ProductSelectProps>>('UiProductSelect');
  return <Look {...props} />;
}
