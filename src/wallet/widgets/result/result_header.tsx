// The picture and the words at the top of a view that tells of a success.
import { Icon } from '~/ravel_app/icons/icon';
import css from './result.module.css';

/** `badge` says by its icon how far the matter is. */
export function ResultHeader({ icon, badge, title }: { icon: string; badge: string; title: string }) {
  return (
    <div class={css.top}>
      <div class={css.picture}>
        <Icon name={icon} size={88} />
        <span class={css.badge}>
          <Icon name={badge} size={44} />
        </span>
      </div>
      <h2 class={css.title}>{title}</h2>
    </div>
  );
}
