// A round badge with an icon, for the entries of a list of choices.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './item_image.module.css';
import { ItemImageTheme } from './item_image_theme';

export class ItemImage extends State<ThemeKey & { icon?: string }> {
  /** Drawn once: the badge keeps its first icon and look. */
  private image: ComponentChildren;

  build(): ComponentChildren {
    const { icon } = this.props;
    this.image ??= (
      <span class={css.badge} style={ItemImageTheme.style(CascadeTheme.of(this, ItemImageTheme))}>
        {icon && <Icon name={icon} size={20} />}
      </span>
    );
    return this.image;
  }
}
