// A small circle that fills like a pie chart, and shows a check mark when it is full.
import { Icon } from '~/ravel_app/icons/icon';
import css from './attach_files.module.css';

/** `value` is between 0 and 1. */
export function PieProgressIndicator({ value, color }: { value: number; color: string }) {
  if (value >= 1) {
    return (
      <span class={css.pie} style={{ background: color, color: 'var(--app-card-color)' }}>
        <Icon name="accept" size={18} />
      </span>
    );
  }
  const background = `conic-gradient(from 90deg, ${color} ${value * 100}%, transparent 0)`;
  return (
    <span class={css.pie}>
      <span class={css.part} style={{ background }} />
    </span>
  );
}
