// Round badge with an icon, for the options in a list.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import css from './item_image.module.css';
import { ItemImageTheme } from './item_image_theme';

export class ItemImage extends State<ThemeKey & { icon?: string }> {
  /** Drawn only once. Later changes of the icon or the theme have no effect. */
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
