// Covers the module with a spinner while a page that the host has requested is opening, or while it is unknown who is
// signed in.
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import css from './opening_cover.module.css';

/** Milliseconds before the cover appears. Most pages open sooner, so that no cover flashes up for them. */
const coverDelay = 500;

export class OpeningCover {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private remove: (() => void) | undefined;

  get isShown(): boolean {
    return this.remove !== undefined;
  }

  /** `atOnce` must be true while it isn't known who is signed in, so that nobody sees another customer's pages. */
  show({ atOnce }: { atOnce: boolean }): void {
    clearTimeout(this.timer);
    if (atOnce) this.draw();
    else this.timer = setTimeout(() => this.draw(), coverDelay);
  }

  hide(): void {
    clearTimeout(this.timer);
    this.remove?.();
    this.remove = undefined;
  }

  private draw(): void {
    this.remove ??= Injector.get(NavigatorKey).currentState.insertOverlay(
      <div class={css.cover}>
        <StandardProgress />
      </div>,
      { isModal: true },
    );
  }
}
