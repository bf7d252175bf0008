// An amount of money, on its own or within a text: "1 234,50 ₽".
import type { ComponentChildren } from 'preact';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './ui_amount.module.css';
import { UiAmountTheme } from './ui_amount_theme';

type Props = ThemeKey & { amount: number; currency?: string; theme?: UiAmountTheme };

export class UiAmount extends State<Props> {
  build(): ComponentChildren {
    const { amount, currency, theme } = this.props;
    const look = CascadeTheme.of(this, UiAmountTheme, theme);
    return (
      <span class={css.amount} style={UiAmountTheme.style(look)}>
        {grouped(amount).replace('.', look.separator)}
        {currency && ` ${currency.toUpperCase() === 'RUB' ? '₽' : currency}`}
      </span>
    );
  }
}

/** Two decimals, and the whole part in groups of three: 1234.5 is "1 234.50". */
function grouped(amount: number): string {
  return amount.toFixed(2).replace(/\B(?=(\d{3})+\.)/g, ' ');
}
