// The list of products in the selector's sheet. It is redrawn if the products are loaded while the sheet is open.
import type { ComponentChildren } from 'preact';
import type { Product } from '~/morvel_core/product/product';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { L10n } from '~/ravel_app/localization/l10n';
import type { CompleteOf } from '~/ravel_app/themes/define_theme';
import { State } from '~/toolkit/state';
import { RowItem } from './row_item';
import css from './ui_product_select.module.css';
import { VeskFlUiProductSelectTheme } from './ui_product_select_theme';

type Props = {
  items: FormControl<readonly Product[]>;
  /** The selected product. */
  control: FormControl<Product>;
  placeholder: string;
  theme: CompleteOf<typeof VeskFlUiProductSelectTheme>;
  onChoose(product: Product): void;
};

export class ProductList extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { items, control, placeholder, theme, onChoose } = this.props;
    const products = items.value ?? [];
    if (products.length === 0) return <p class={css.none}>{this.l10n('noAccounts')}</p>;
    const activeValue = control.value;
    return products.map((product) => (
      <button
        key={product}
        class={css.row}
        style={VeskFlUiProductSelectTheme.style(theme)}
        type="button"
        aria-current={product === activeValue}
        onClick={() => onChoose(product)}
      >
        <RowItem product={product} placeholder={placeholder} activeValue={activeValue} theme={theme} />
      </button>
    ));
  }
}
