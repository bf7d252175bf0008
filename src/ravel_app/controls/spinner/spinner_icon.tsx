// Spinner icon in the colour of the surrounding text.
import css from './spinner.module.css';

/**
 * `class` can set the size. By default the icon is as large as the text. Screen readers skip the icon, so a text near
 * it must say what is loading.
 */
export function SpinnerIcon({ class: className = '' }: { class?: string }) {
  return (
    <svg class={`${css.ring} ${className}`} viewBox="0 0 24 24" aria-hidden="true">
      <circle cx="12" cy="12" r="10" />
    </svg>
  );
}
