// A round badge with an icon, for the entries of a list of choices.
import type { ComponentChildren } from 'preact';
import { Icon } from '~/ravel_app/icons/icon';
import { State } from '~/toolkit/state';
import css from './item_image.module.css';

export class ItemImage extends State<{ icon?: string }> {
  /** Drawn once: the badge keeps its first icon. */
  private readonly image = (
    <span class={css.badge}>{this.props.icon && <Icon name={this.props.icon} size={20} />}</span>
  );

  build(): ComponentChildren {
    return this.image;
  }
}
