// An amount of money, such as "1 234.50 ₽", on its own or within a text.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { isIconRegistered } from '~/ravel_app/icons/registered_icons';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_amount.module.css';
import { UiAmountTheme } from './ui_amount_theme';

type Props = ThemeKey & {
  amount: number;
  currency?: string;
  /** Vertical position in a line of text, as a value of `vertical-align`. */
  align?: string;
  theme?: UiAmountTheme;
};

export class UiAmount extends State<Props> {
  build(): ComponentChildren {
    const { amount, currency, align, theme } = this.props;
    const look = CascadeTheme.of(this, UiAmountTheme, theme);
    const [rubles = '', kopecks = '00'] = amount.toFixed(2).split('.');
    return (
      <span
        class={css.amount}
        style={{ ...styleOf(look.color, look.fontWeight, look.fontSize, 'px'), verticalAlign: align }}
      >
        {groupThousands(rubles)}
        {styled(styleOf(look.decimalColor, look.decimalFontWeight, look.decimalScale, 'em'), [
          look.separator + kopecks,
          styled(styleOf(look.currencyColor, look.currencyFontWeight), currency && signOf(currency)),
        ])}
      </span>
    );
  }
}

/**
 * Returns a space and the icon that the shell or a module provides for the currency. Without such an icon, returns the
 * currency's sign or code instead.
 */
function signOf(currency: string): ComponentChildren {
  const icon = currency.toLowerCase();
  if (!isIconRegistered(icon)) return ` ${icon === 'rub' ? '₽' : currency}`;
  return (
    <>
      {' '}
      <span role="img" aria-label={currency}>
        <Icon class={css.icon} name={icon} />
      </span>
    </>
  );
}

/** Returns inline styles. Custom properties, as other elements use them, would slow down lists with many amounts. */
function styleOf(color?: string, fontWeight?: number, size?: number, unit = '') {
  if (!color && !fontWeight && !size) return undefined;
  return { color, fontWeight, fontSize: size && `${size}${unit}` };
}

/** Wraps the text in an element only if the text has a style of its own. */
const styled = (style: ReturnType<typeof styleOf>, text: ComponentChildren) =>
  style ? <span style={style}>{text}</span> : text;

/** Turns "1234567" into "1 234 567". */
const groupThousands = (digits: string) => digits.replace(/\B(?=(\d{3})+$)/g, ' ');
