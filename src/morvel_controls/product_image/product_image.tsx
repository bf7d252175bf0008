// The small picture of a product: its icon, its currency, or the last digits of a card.
import type { ComponentChildren } from 'preact';
import type { Card } from '~/morvel_core/product/bank_products';
import type { Product } from '~/morvel_core/product/product';
import { isOn } from '~/ravel_app/config/config';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './product_image.module.css';
import { imageKey, isKeepra } from './product_image_key';
import { ProductImageTheme } from './product_image_theme';

const metals = ['A98', 'A99', 'A76', 'A33'];

/** Fills the box it stands in. Says nothing to a screen reader: the product's name stands beside it. */
export class ProductImage extends L10n(State<{ product?: Product }>) {
  build(): ComponentChildren {
    const { product } = this.props;
    const theme = CascadeTheme.ofKey(this, ProductImageTheme, imageKey(product)) ?? ProductImageTheme.getDefault();
    return (
      <span class={css.plate} style={ProductImageTheme.style(theme)} aria-hidden="true">
        {this.content(product) ?? (theme.icon && <Icon name={theme.icon} size={theme.iconSize} />)}
      </span>
    );
  }

  /** What stands in place of the icon. */
  private content(product: Product | undefined): ComponentChildren {
    switch (product?.category) {
      case 'deposit':
        return product.currency;
      case 'account': {
        const { currency = '', type } = product;
        if (type !== 'metal' && !metals.includes(currency)) return isKeepra(product) ? currency : undefined;
        return <span class={css.metal}>{this.l10nOptional(`currency_rates.symbols.${currency}`) ?? currency}</span>;
      }
      case 'card':
        return cardContent(product);
    }
  }
}

function cardContent(card: Card): ComponentChildren {
  const digits = lastDigits(card.pan ?? card.number);
  if (!digits) return undefined;
  return (
    <>
      <span class={css.digits}>{digits}</span>
      <span class={css.brand}>{card.brand}</span>
      {isLocked(card) && (
        <span class={isOn('ovant.card.lock.overlayed') ? css.veil : css.lock}>
          <Icon name="lock" size={20} />
        </span>
      )}
    </>
  );
}

/** The last four characters of a longer number, behind `prefix`; nothing of a shorter one. */
export function lastDigits(number = '', prefix = ''): string {
  return number.length > 4 ? prefix + number.slice(-4) : '';
}

function isLocked({ state, locked }: Card): boolean {
  if (!isOn('ovant.card.lock.icon.enabled')) return false;
  return isOn('ovant.card.lock.icon.lockedParam') ? locked === true : state === 'notActive' || state === 'blocked';
}
