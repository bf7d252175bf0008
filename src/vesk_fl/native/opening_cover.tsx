// What the customer sees while the page that the host has asked for is on its way.
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import css from './opening_cover.module.css';

/** Most pages are there sooner, in milliseconds: nothing flashes up for them. */
const patience = 500;

export class OpeningCover {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private remove: (() => void) | undefined;

  get isShown(): boolean {
    return this.remove !== undefined;
  }

  /** `atOnce` while it isn't known whose pages are open below. */
  show({ atOnce }: { atOnce: boolean }): void {
    clearTimeout(this.timer);
    if (atOnce) this.draw();
    else this.timer = setTimeout(() => this.draw(), patience);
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
