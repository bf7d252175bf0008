// The turning ring that stands for waiting, in the colour of the text around it.
import css from './spinner.module.css';

/** As large as its class says, else as the text. Whoever shows it says in words what is waited for. */
export function Ring({ class: className = '' }: { class?: string }) {
  return (
    <svg class={`${css.ring} ${className}`} viewBox="0 0 24 24" aria-hidden="true">
      <circle cx="12" cy="12" r="10" />
    </svg>
  );
}
