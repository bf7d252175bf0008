// The card that tells the customer how something has ended that was begun on another page. It lies over whatever page
// is in front, takes no taps but its own, and stays until it is closed.
import { Ring } from '~/ravel_app/controls/spinner/ring';
import { Icon } from '~/ravel_app/icons/icon';
import css from './outcome_card.module.css';

type Props = {
  title: string;
  text: string;
  /** What was begun hasn't ended yet. */
  isOpen: boolean;
  onClose(): void;
};

/** Where the focus was before it came to the card. */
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
