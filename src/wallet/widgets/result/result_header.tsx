// The picture and the words at the top of a view that tells how something has ended.
import { Icon } from '~/ravel_app/icons/icon';
import css from './result.module.css';

type Props = {
  icon: string;
  /** Says by its icon how far the matter is. */
  badge: string;
  title?: string;
  /** In pixels. */
  titleSize?: number;
  hasFailed?: boolean;
};

export function ResultHeader({ icon, badge, title, titleSize = 18, hasFailed }: Props) {
  return (
    <div class={`${css.top} ${hasFailed ? css.failed : ''}`}>
      <div class={css.picture}>
        <Icon name={icon} size={88} />
        <span class={css.badge}>
          <Icon name={badge} size={44} />
        </span>
      </div>
      {title && (
        <h2 class={css.title} style={{ '--title-size': `${titleSize}px` }}>
          {title}
        </h2>
      )}
    </div>
  );
}
