// Icon buttons that stand next to a text or an amount.
import type { ComponentChildren } from 'preact';
import { SpinnerIcon } from '~/ravel_app/controls/spinner/spinner_icon';
import { Icon } from '~/ravel_app/icons/icon';
import { L10n } from '~/ravel_app/localization/l10n';
import { State } from '~/toolkit/state';
import css from './icon_action.module.css';

type Props = {
  icon: string;
  size?: number;
  /** Label for screen readers. */
  label: string;
  /** If undefined, the button is disabled. */
  onTap: (() => void) | undefined;
};

export function IconAction({ icon, size = 24, label, onTap }: Props) {
  return (
    <button class={css.action} type="button" aria-label={label} disabled={!onTap} onClick={onTap}>
      <Icon name={icon} size={size} />
    </button>
  );
}

/**
 * Refreshes a balance. While the balance is loading, a spinner replaces the icon inside the button, so that the button
 * keeps the focus.
 */
export class RefreshButton extends L10n(State<{ loading: boolean; size?: number; onTap(): void }>) {
  build(): ComponentChildren {
    const { loading, size = 24, onTap } = this.props;
    return (
      <button
        class={css.action}
        type="button"
        aria-label={this.l10n(loading ? 'productSelect.updating' : 'productSelect.update')}
        aria-disabled={loading}
        onClick={loading ? undefined : onTap}
      >
        {loading ? <SpinnerIcon class={css.ring} /> : <Icon name="refresh" size={size} />}
      </button>
    );
  }
}
