// The header above the items of one day in a list.
import type { ComponentChildren } from 'preact';
import { isSameDate, toDateText } from '~/morvel_core/utils/date_text';
import { L10n } from '~/ravel_app/localization/l10n';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './time_list_header.module.css';
import { WalletTimeListHeaderTheme } from './wallet_time_list_header_theme';

type Props = ThemeKey & {
  date: Date;
  /** Takes precedence over the padding from `theme` and from all other themes. */
  padding?: string;
  /**
   * Settings for this list only. They override the application's theme, except for what it defines under the key
   * "mobile".
   */
  theme?: WalletTimeListHeaderTheme;
};

export class TimeListHeader extends L10n(State<Props>) {
  build(): ComponentChildren {
    const { date, padding, theme: own } = this.props;
    const theme = CascadeTheme.of(this, WalletTimeListHeaderTheme, own, 'mobile', { padding });
    const isToday = isSameDate(date, new Date());
    return (
      <h3
        class={`${css.header} ${theme.upperCase ? css.upperCase : ''}`}
        style={WalletTimeListHeaderTheme.style(theme)}
      >
        {theme.showToday && isToday ? this.l10n('today') : toDateText(this.l10n, date)}
      </h3>
    );
  }
}
