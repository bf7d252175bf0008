// An icon in a box, as the lists on the wallet's pages show it.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './action_icon.module.css';
import { CbrPmDetailsTheme } from './cbr_pm_details_theme';

export class ActionIcon extends State<{ name: string | undefined }> {
  build(): ComponentChildren {
    const { name } = this.props;
    const theme = CascadeTheme.of(this, CbrPmDetailsTheme);
    return (
      <span class={css.icon} style={{ ...CbrPmDetailsTheme.style(theme), ...theme.actionIconDecoration }}>
        {name && <Icon name={name} size={theme.actionIconSize} />}
      </span>
    );
  }
}
