// A small circle that fills like a pie, and has a tick when it is full.
import { Icon } from '~/ravel_app/icons/icon';
import css from './attach_files.module.css';

/** `value` goes from 0 to 1. */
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
