// A product as a row: its picture, its name and what it holds.
import type { ComponentChildren } from 'preact';
import { lastDigits } from '~/morvel_controls/product_image/card_content';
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
  product?: Product;
  /** The text when there is no product, or one without a name. */
  placeholder: string;
  theme: CompleteOf<typeof VeskFlUiProductSelectTheme>;
  nameStyle?: CompleteOf<typeof VeskFlUiProductSelectTheme>['itemStyle'];
};

/** They name a choice, and have no picture or balance. */
const choices: readonly Product[] = [NONE_PRODUCT, ALL_ACCOUNT, ALL_PRODUCT];

export class RowItem extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { product, placeholder, theme, nameStyle } = this.props;
    if (!product || choices.includes(product)) {
      return <span style={theme.placeholderStyle}>{product?.name ?? placeholder}</span>;
    }
    return (
      <span class={css.row}>
        <span class={`${css.picture} ${css[product.category ?? '']}`}>{picture(product)}</span>
        <span class={css.texts}>
          <span class={css.name} style={nameStyle}>
            <span class={css.cut}>{this.name(product) ?? placeholder}</span>
            {product.category === 'CbrPm' && <span class={css.digits}>{lastDigits(product.account, ' • ')}</span>}
          </span>
          {this.activePeriod(product) ?? (
            <UiAmount amount={shownAmount(product)} currency={product.currency} theme={{ fontWeight: 500 }} />
          )}
        </span>
      </span>
    );
  }

  private name(product: Product): string | undefined {
    return (product.category === 'CbrPm' && this.l10nOptional('wallet_name')) || product.name;
  }

  /** Tells of a closed wallet, which has no balance to show. */
  private activePeriod(product: Product): string | undefined {
    const { startDate, endDate } = product.category === 'CbrPm' ? product : {};
    if (!startDate || !endDate) return undefined;
    return this.l10n('walletActivePeriod', { from: dateToText.format(startDate), to: dateToText.format(endDate) });
  }
}

function picture(product: Product): ComponentChildren {
  if (product.category === 'CbrPm') return <ProductImage product={product} />;
  if (product.category === 'card') return product.brand?.toUpperCase();
  return lastDigits(product.number, '*');
}
