// The icon that opens the notifications and shows how many are unread.
import type { ComponentChildren } from 'preact';
import { catchError, debounceTime, EMPTY, startWith, switchMap } from 'rxjs';
import { ClickableCountIconTheme } from '~/morvel_widgets/status_icons/clickable_count_icon_theme';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { Config } from '~/ravel_app/config/config';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme, type ThemeKey } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { walletUnreadNotificationCount } from '~/wallet/core/history/wallet_notifications';
import { WalletState } from '~/wallet/core/wallet/wallet_state';
import css from './clickable_count_icon.module.css';

type Props = ThemeKey & {
  icon: ComponentChildren;
  /** Label for screen readers. The number is appended to it. */
  label: string;
  onTap(): void;
};

export class ClickableCountIcon extends UnSubscriber(State<Props>) {
  private readonly config = Injector.get(Config);
  private count = '';

  /**
   * Loads the number of unread notifications now and after changes. If loading fails, the old number stays. A new
   * request cancels the previous request.
   */
  override initState(): void {
    super.initState();
    const wallet = Injector.get(WalletState);
    const counts = Injector.get(EventService)
      .getEvent('afterUpdateNotification')
      .pipe(
        debounceTime(500),
        startWith(undefined),
        switchMap(() => walletUnreadNotificationCount(wallet).pipe(catchError(() => EMPTY))),
      );
    this.subscriptions.add(
      counts.subscribe((count) => {
        this.count = this.normalizeCount(count);
        this.redraw();
      }),
    );
  }

  build(): ComponentChildren {
    const { icon, label, onTap } = this.props;
    const { count } = this;
    const showDigits = this.config.get('ovant.front.header.show.digits') === true;
    return (
      <button
        class={css.button}
        style={ClickableCountIconTheme.style(CascadeTheme.of(this, ClickableCountIconTheme))}
        type="button"
        aria-label={count ? `${label}: ${count}` : label}
        onClick={onTap}
      >
        {icon}
        {count && <span class={css.badge}>{showDigits && count}</span>}
      </button>
    );
  }

  private normalizeCount(count: number): string {
    const max = this.config.get('ovant.front.header.icon.counter.max.number');
    if (count === 0) return '';
    return count > max ? `${max}+` : String(count);
  }
}
