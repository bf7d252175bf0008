// The card that tells the customer the outcome of something that they started on another page. It lies over the page on
// top, which can still be used, and stays until it is closed.
import { Ring } from '~/ravel_app/controls/spinner/ring';
import { Icon } from '~/ravel_app/icons/icon';
import css from './outcome_card.module.css';

type Props = {
  title: string;
  text: string;
  /** Whether the outcome isn't known yet. The card then shows a spinner. */
  isOpen: boolean;
  onClose(): void;
};

/** The element that had the focus before the card got it. */
let before: HTMLElement | undefined;

export function OutcomeCard({ title, text, isOpen, onClose }: Props) {
  const close = ({ currentTarget }: { currentTarget: HTMLElement }) => {
    const hasFocus = currentTarget === document.activeElement;
    onClose();
    if (hasFocus) before?.focus({ preventScroll: true });
    before = undefined;
  };
  return (
    <div class={css.card} role="status">
      {isOpen && <Ring class={css.ring} />}
      <div>
        <b>{title}</b>
        {text && <p class={css.text}>{text}</p>}
      </div>
      <button
        class={css.close}
        type="button"
        aria-label="Закрыть"
        onFocus={({ relatedTarget }) => {
          before = (relatedTarget as HTMLElement | null) ?? undefined;
        }}
        onClick={close}
      >
        <Icon name="close" />
      </button>
    </div>
  );
}
