// The picture and the words at the top of a view that tells how something has ended.
import { Icon } from '~/ravel_app/icons/icon';
import css from './result.module.css';

type Props = Outcome & {
  icon: string;
  title?: string;
  /** In pixels; when unset, as the page's theme says. */
  titleSize?: number;
};

export type Outcome = {
  /** Says by its icon how far the matter is. */
  badge: string;
  hasFailed?: boolean;
  /** Nothing good can be said yet, and nothing bad. */
  isOpen?: boolean;
};

export function ResultHeader({ icon, badge, title, titleSize, hasFailed, isOpen }: Props) {
  return (
    <div class={`${css.top} ${hasFailed ? css.failed : ''} ${isOpen ? css.open : ''}`}>
      <div class={css.picture}>
        <Icon name={icon} size={88} />
        <span class={css.badge}>
          <Icon name={badge} size={44} />
        </span>
      </div>
      {title && (
        <h2 class={css.title} style={{ fontSize: titleSize && `${titleSize}px` }}>
          {title}
        </h2>
      )}
    </div>
  );
}

/** For a page that waits under the ring of `Progress`: the title stands below that. */
export const WaitingHeader = ({ title }: { title: string }) => (
  <div class={css.waiting}>
    <ResultHeader icon="digital_ruble" badge="wait" title={title} />
  </div>
);
