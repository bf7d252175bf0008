// The small picture of a product: its icon, its currency, or the last digits of a card.
import type { ComponentChildren } from 'preact';
import type { Product } from '~/morvel_core/product/product';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { cardContent } from './card_content';
import css from './product_image.module.css';
import { imageKey, isKeepra } from './product_image_key';
import { ProductImageTheme } from './product_image_theme';

const metals = ['A98', 'A99', 'A76', 'A33'];

/** Fills the box it stands in. Says nothing to a screen reader: the product's name stands beside it. */
export class ProductImage extends L10n(State<{ product?: Product }>) {
  build(): ComponentChildren {
    const { product } = this.props;
    const theme = CascadeTheme.ofKey(this, ProductImageTheme, imageKey(product)) ?? ProductImageTheme.getDefault();
    const icon = theme.icon && <Icon name={theme.icon} size={theme.iconSize} />;
    return (
      <span class={css.image} style={ProductImageTheme.style(theme)} aria-hidden="true">
        <span class={css.plate}>{this.content(product, theme.showNumber ? undefined : icon) ?? icon}</span>
        {theme.withSticks && (
          <>
            <span class={css.stick} />
            <span class={css.stick} />
          </>
        )}
      </span>
    );
  }

  /** What stands in place of the icon. `cardIcon` is one that a card shows in place of its digits. */
  private content(product: Product | undefined, cardIcon: ComponentChildren): ComponentChildren {
    switch (product?.category) {
      case 'deposit':
        return product.currency;
      case 'account': {
        const { currency = '', type } = product;
        if (type !== 'metal' && !metals.includes(currency)) return isKeepra(product) ? currency : undefined;
        return <span class={css.metal}>{this.l10nOptional(`currency_rates.symbols.${currency}`) ?? currency}</span>;
      }
      case 'card':
        return cardContent(product, cardIcon);
    }
  }
}
