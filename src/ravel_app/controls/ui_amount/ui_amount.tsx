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
    const [rubles = '', kopecks = '00'] = amount.toFixed(2).split('.');
    return (
      <span class={css.amount} style={UiAmountTheme.style(look)}>
        {inThrees(rubles)}
        <span class={css.decimals}>
          {look.separator + kopecks}
          {currency && <span class={css.currency}> {currency.toUpperCase() === 'RUB' ? '₽' : currency}</span>}
        </span>
      </span>
    );
  }
}

/** "1234567" is "1 234 567". */
const inThrees = (digits: string) => digits.replace(/\B(?=(\d{3})+$)/g, ' ');
