// Short messages over the current screen, one at a time.
import type { ComponentChildren } from 'preact';
import { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { CompleteOf } from '~/ravel_app/themes/define_theme';
import { navigatorOf } from '~/toolkit/navigator';
import { type Context, State } from '~/toolkit/state';
import css from './toast.module.css';
import { ToastTheme } from './toast_theme';

declare module '~/ravel_app/event/event_service' {
  interface Events {
    /** A message stands over the page. */
    toastShown: { readonly text: string };
  }
}

type Look = CompleteOf<typeof ToastTheme>;

let removeShown = () => {};

/** Most customers read faster. */
const lettersPerSecond = 15;
const longestTime = 10;

/** How many seconds a text takes to read. */
const timeToRead = (content: ComponentChildren) =>
  typeof content === 'string' ? Math.min(content.length / lettersPerSecond, longestTime) : 0;

/** `Toast.of(this).show('Файл загружен')` */
export class Toast {
  private constructor(
    private readonly context: Context,
    private theme: Look,
  ) {}

  static of(context: Context, key?: string): Toast {
    return new Toast(context, CascadeTheme.ofKey(context, ToastTheme, key) ?? ToastTheme.getDefault());
  }

  /**
   * Takes the place of the toast that is shown. The theme holds for later calls on the same `Toast` too. A text that
   * takes longer to read than `timeLive` stays longer, unless the call itself says how long.
   */
  show(content: ComponentChildren, theme?: ToastTheme): void {
    if (theme) this.theme = ToastTheme.merge(theme, this.theme);
    removeShown();
    const live = theme?.timeLive ?? Math.max(this.theme.timeLive, timeToRead(content));
    const remove = navigatorOf(this.context).insertOverlay(
      <ToastView theme={this.theme} live={live * 1000} onEnd={() => remove()}>
        {content}
      </ToastView>,
    );
    removeShown = remove;
    if (typeof content === 'string') Injector.find(EventService)?.next('toastShown', { text: content });
  }
}

type ViewProps = {
  theme: Look;
  /** In milliseconds, between the fades. */
  live: number;
  onEnd(): void;
  children?: ComponentChildren;
};

class ToastView extends State<ViewProps> {
  private readonly fade = this.props.theme.animateDurationMs;
  /** Ends it also in a hidden view, where the style sheet's time stands still. */
  private readonly timer = setTimeout(this.props.onEnd, this.props.live + 2 * this.fade);

  override dispose(): void {
    clearTimeout(this.timer);
    super.dispose();
  }

  build(): ComponentChildren {
    const { theme, live, children } = this.props;
    const times = { '--fade': `${this.fade}ms`, '--fade-out-after': `${live + this.fade}ms` };
    return (
      <div role="status" class={`${css.toast} ${css[theme.gravity]}`} style={{ ...ToastTheme.style(theme), ...times }}>
        {children}
      </div>
    );
  }
}
