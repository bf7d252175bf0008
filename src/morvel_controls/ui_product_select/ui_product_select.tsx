// The field in which the customer chooses one of the bank's products.
import type { ComponentChildren } from 'preact';
import { type Product, spendable } from '~/morvel_core/product/product';
import { replaceable } from '~/ravel_app/app/replaceable';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { UiSelectScaffold } from '~/ravel_app/controls/ui_select/ui_select_scaffold';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import css from './ui_product_select.module.css';
import { UiProductSelectTheme } from './ui_product_select_theme';

export type ProductSelectProps = ThemeKey & {
  /** The selected product. It must be the same object as in `items`, because products are compared by identity. */
  control: FormControl<Product>;
  /** The products to choose from, in this order. */
  items: FormControl<readonly Product[]>;
  enabled?: boolean;
  /** Shown while no product is selected. */
  placeholder?: string;
};

/** Shows the number of the selected product. The list shows the name, number and balance of each product. */
export class DefaultProductSelect extends UiSelectScaffold {
  declare readonly props: ProductSelectProps;

  protected bindTheme(): Record<string, string> {
    return UiProductSelectTheme.style(CascadeTheme.of(this, UiProductSelectTheme, ...this.states));
  }

  protected activeBuilder(value: unknown): ComponentChildren {
    const product = value as Product | undefined;
    return <span class={css.number}>{product ? product.number : this.props.placeholder}</span>;
  }

  protected itemBuilder(item: unknown): ComponentChildren {
    const product = item as Product;
    const { name, number, currency } = product;
    const amount = spendable(product);
    return (
      <span class={css.product}>
        <span>{name}</span>
        <span>{number}</span>
        {amount !== undefined && <UiAmount amount={amount} currency={currency} />}
      </span>
    );
  }
}

export const UiProductSelect = replaceable('UiProductSelect', DefaultProductSelect);
