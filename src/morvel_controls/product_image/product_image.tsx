// The small image of a product: its icon, its currency, or the last digits of a card.
import type { ComponentChildren } from 'preact';
import type { Product } from '~/morvel_core/product/product';
import { replaceable } from '~/ravel_app/app/replaceable';
import { isOn } from '~/ravel_app/config/config';
import { Icon } from '~/ravel_app/icons/icon';
import { isIconRegistered } from '~/ravel_app/icons/registered_icons';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { CompleteOf } from '~/ravel_app/themes/define_theme';
import { State } from '~/toolkit/state';
import { cardContent } from './card_content';
import css from './product_image.module.css';
import { imageKey, isKeepra } from './product_image_key';
import { ProductImageTheme } from './product_image_theme';

const metals = ['A98', 'A99', 'A76', 'A33'];

/** Fills its parent element. Hidden from screen readers, because the product's name is shown next to the image. */
class DefaultProductImage extends L10n(State<{ product?: Product }>) {
  build(): ComponentChildren {
    const { product } = this.props;
    const theme = CascadeTheme.ofKey(this, ProductImageTheme, imageKey(product)) ?? ProductImageTheme.getDefault();
    return (
      <span class={css.image} style={ProductImageTheme.style(theme)} aria-hidden="true">
        <span class={css.plate}>{this.content(product, theme)}</span>
        {theme.withSticks && (
          <>
            <span class={css.stick} />
            <span class={css.stick} />
          </>
        )}
      </span>
    );
  }

  private content(product: Product | undefined, theme: CompleteOf<typeof ProductImageTheme>): ComponentChildren {
    const { iconSize, showNumber } = theme;
    const icon = theme.icon && <Icon name={theme.icon} size={iconSize} />;
    switch (product?.category) {
      case 'deposit': {
        const { currency } = product;
        if (isOn('ovant.produt.image.deposit.currency.icon.enabled')) return currencySign(currency, iconSize);
        return icon ?? currencyCode(currency, iconSize);
      }
      case 'account': {
        const { currency = '', type } = product;
        if (type !== 'metal' && !metals.includes(currency))
          return isKeepra(product) ? currencySign(currency, iconSize) : icon;
        return <span class={css.metal}>{this.l10nOptional(`currency_rates.symbols.${currency}`) ?? currency}</span>;
      }
      case 'card':
        return cardContent(product, showNumber, icon) ?? icon;
      default:
        return icon;
    }
  }
}

export const ProductImage = replaceable('ProductImage', DefaultProductImage);

/** Returns the currency's icon if the application has one, otherwise the currency's code. */
function currencySign(currency = '', size: number): ComponentChildren {
  const icon = `${currency.toLowerCase()}_thin`;
  return isIconRegistered(icon) ? <Icon name={icon} size={size} /> : currencyCode(currency, size);
}

/** Returns the currency's code, in a text slightly smaller than the icon would be. */
function currencyCode(currency: string | undefined, size: number): ComponentChildren {
  return <span style={{ fontSize: `max(11px, ${size - 8}px)` }}>{currency}</span>;
}
