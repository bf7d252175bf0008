// Shows a product as a row with its icon, name and balance.
import type { ComponentChildren } from 'preact';
import { brandMark, lastDigits } from '~/morvel_controls/product_image/card_content';
import { ProductImage } from '~/morvel_controls/product_image/product_image';
import { ALL_ACCOUNT, ALL_PRODUCT, NONE_PRODUCT, type Product } from '~/morvel_core/product/product';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { dateToText } from '~/ravel_app/date_utils/date_format';
import { L10n } from '~/ravel_app/localization/l10n';
import type { CompleteOf } from '~/ravel_app/themes/define_theme';
import { State } from '~/toolkit/state';
import css from './row_item.module.css';
import { shownAmount } from './shown_amount';
import type { VeskFlUiProductSelectTheme } from './ui_product_select_theme';

type Props = {
  product?: Product | undefined;
  /** Shown if there is no product, or in place of a missing name. */
  placeholder: string;
  /** The selected product, if the row is part of a list. */
  activeValue?: Product | undefined;
  theme: CompleteOf<typeof VeskFlUiProductSelectTheme>;
};

/**
 * Entries that aren't real products, such as "all accounts", with the keys of the texts that replace their names. These
 * entries have no icon and no balance.
 */
const pseudoProducts = new Map<Product | undefined, string>([
  [ALL_PRODUCT, 'products.all'],
  [ALL_ACCOUNT, 'products.account'],
  [NONE_PRODUCT, 'products.none'],
]);

export class RowItem extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { product, placeholder, theme, activeValue } = this.props;
    const name = product && this.getProductName(product);
    if (!product || pseudoProducts.has(product))
      return <span style={theme.placeholderStyle}>{name ?? placeholder}</span>;
    const amount = shownAmount(product);
    const nameStyle = name ? theme.itemStyle : theme.titleStyle;
    return (
      <span class={css.row}>
        <span class={`${css.picture} ${css[product.category ?? '']}`}>{picture(product)}</span>
        <span class={css.texts}>
          <span class={css.name} style={product === activeValue ? theme.activeStyle : nameStyle}>
            <span class={css.cut}>{name ?? placeholder}</span>
            {product.category === 'CbrPm' && <span class={css.digits}>{lastDigits(product.account, ' • ')}</span>}
          </span>
          {this.activePeriod(product) ??
            (amount !== undefined && (
              <UiAmount amount={amount} currency={product.currency} theme={{ fontWeight: 500 }} />
            ))}
        </span>
      </span>
    );
  }

  private getProductName(product: Product): string | undefined {
    const key = product.category === 'CbrPm' ? 'wallet_name' : pseudoProducts.get(product);
    return (key && this.l10nOptional(key)) || product.name;
  }

  /** The period in which a closed wallet was open. Shown in place of the balance, because a closed wallet has none. */
  private activePeriod(product: Product): ComponentChildren {
    const { startDate, endDate } = product.category === 'CbrPm' ? product : {};
    if (!startDate || !endDate) return undefined;
    const dates = { from: dateToText.format(startDate), to: dateToText.format(endDate) };
    return <span class={css.period}>{this.l10n('walletActivePeriod', dates)}</span>;
  }
}

function picture(product: Product): ComponentChildren {
  if (product.category === 'CbrPm') return <ProductImage product={product} />;
  if (product.category === 'card') return brandMark(product.brand, { size: 30 });
  return lastDigits(product.number, '*');
}
