// The icon and title at the top of a page that shows a result.
import { Icon } from '~/ravel_app/icons/icon';
import css from './result.module.css';

type Props = ResultBadge & {
  icon: string;
  title?: string;
  /** In pixels. Defaults to the size in the page's theme, or else to 18. */
  titleSize?: number;
};

export type ResultBadge = {
  /** The name of the small icon that shows the result, such as "success" or "wait". */
  badge: string;
  hasFailed?: boolean;
  /** Whether the result isn't known yet. The colors are then neutral. */
  isPending?: boolean;
};

export function ResultHeader({ icon, badge, title, titleSize, hasFailed, isPending }: Props) {
  return (
    <div class={`${css.top} ${hasFailed ? css.failed : ''} ${isPending ? css.pending : ''}`}>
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

/** Header of a page that is covered by the spinner of `Progress`. The title is below the spinner. */
export const WaitingHeader = ({ title }: { title: string }) => (
  <div class={css.waiting}>
    <ResultHeader icon="digital_ruble" badge="wait" title={title} />
  </div>
);
