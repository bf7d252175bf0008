// Short messages over the current page, one at a time.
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
    /** Sent when a toast with a plain text is shown. */
    toastShown: { readonly text: string };
  }
}

type Look = CompleteOf<typeof ToastTheme>;

let removeCurrentToast = () => {};

/** The speed of a slow reader. */
const lettersPerSecond = 15;
const maxTime = 10;

/** Returns how many seconds it takes to read the text. */
const timeToRead = (content: ComponentChildren) =>
  typeof content === 'string' ? Math.min(content.length / lettersPerSecond, maxTime) : 0;

/** Shows a short message: `Toast.of(this).show('Файл загружен')`. */
export class Toast {
  private constructor(
    private readonly context: Context,
    private theme: Look,
  ) {}

  static of(context: Context, key?: string): Toast {
    return new Toast(context, CascadeTheme.ofKey(context, ToastTheme, key) ?? ToastTheme.getDefault());
  }

  /**
   * Replaces the toast that is currently shown. The theme also applies to later calls on the same `Toast`. A text that
   * takes longer to read than the theme's `timeLive` is shown longer, unless the call sets `timeLive` itself.
   */
  show(content: ComponentChildren, theme?: ToastTheme): void {
    if (theme) this.theme = ToastTheme.merge(theme, this.theme);
    removeCurrentToast();
    const live = theme?.timeLive ?? Math.max(this.theme.timeLive, timeToRead(content));
    const remove = navigatorOf(this.context).insertOverlay(
      <ToastView theme={this.theme} live={live * 1000} onEnd={() => remove()}>
        {content}
      </ToastView>,
    );
    removeCurrentToast = remove;
    if (typeof content === 'string') Injector.find(EventService)?.next('toastShown', { text: content });
  }
}

type ViewProps = {
  theme: Look;
  /** Milliseconds between fading in and fading out. */
  live: number;
  onEnd(): void;
  children?: ComponentChildren;
};

class ToastView extends State<ViewProps> {
  private readonly fade = this.props.theme.animateDurationMs;
  /** Removes the toast. This needs a timer, because CSS animations stop while the view is hidden. */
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
