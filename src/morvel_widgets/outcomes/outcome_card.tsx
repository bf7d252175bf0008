// A card that tells the customer the outcome of an operation, or that the outcome isn't known yet. The card covers a
// part of the current page, and the customer can close it. The rest of the page can still be used.
import { SpinnerIcon } from '~/ravel_app/controls/spinner/spinner_icon';
import { Icon } from '~/ravel_app/icons/icon';
import css from './outcome_card.module.css';

type Props = {
  title: string;
  text: string;
  /** Whether the module is still waiting for the outcome. If so, the card shows a spinner. */
  isPending: boolean;
  onClose(): void;
};

/** The element that had the focus before the close button got it. */
let previousFocus: HTMLElement | undefined;

export function OutcomeCard({ title, text, isPending, onClose }: Props) {
  const close = ({ currentTarget }: { currentTarget: HTMLElement }) => {
    const hasFocus = currentTarget === document.activeElement;
    onClose();
    if (hasFocus) previousFocus?.focus({ preventScroll: true });
    previousFocus = undefined;
  };
  return (
    <div class={css.card} role="status">
      {isPending && <SpinnerIcon class={css.spinner} />}
      <div>
        <b>{title}</b>
        {text && <p class={css.text}>{text}</p>}
      </div>
      <button
        class={css.close}
        type="button"
        aria-label="Закрыть"
        onFocus={({ relatedTarget }) => {
          previousFocus = (relatedTarget as HTMLElement | null) ?? undefined;
        }}
        onClick={close}
      >
        <Icon name="close" />
      </button>
    </div>
  );
}
