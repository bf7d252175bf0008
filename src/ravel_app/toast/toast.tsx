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
    /** The customer is told something over the page. */
    toastShown: { readonly text: string };
  }
}

type Look = CompleteOf<typeof ToastTheme>;

let removeShown = () => {};

/** `Toast.of(this).show('Файл загружен')` */
export class Toast {
  private constructor(
    private readonly context: Context,
    private theme: Look,
  ) {}

  static of(context: Context, key?: string): Toast {
    return new Toast(context, CascadeTheme.ofKey(context, ToastTheme, key) ?? ToastTheme.getDefault());
  }

  /** Takes the place of the toast that is shown. The theme holds for later calls on the same `Toast` too. */
  show(content: ComponentChildren, theme?: ToastTheme): void {
    if (theme) this.theme = ToastTheme.merge(theme, this.theme);
    removeShown();
    const remove = navigatorOf(this.context).insertOverlay(
      <ToastView theme={this.theme} onEnd={() => remove()}>
        {content}
      </ToastView>,
    );
    removeShown = remove;
    if (typeof content === 'string') Injector.find(EventService)?.next('toastShown', { text: content });
  }
}

class ToastView extends State<{ theme: Look; onEnd(): void; children?: ComponentChildren }> {
  private readonly fade = this.props.theme.animateDurationMs;
  private readonly live = this.props.theme.timeLive * 1000;
  /** Ends it also in a hidden view, where the style sheet's time stands still. */
  private readonly timer = setTimeout(this.props.onEnd, this.live + 2 * this.fade);

  override dispose(): void {
    clearTimeout(this.timer);
    super.dispose();
  }

  build(): ComponentChildren {
    const { theme, children } = this.props;
    const times = { '--fade': `${this.fade}ms`, '--fade-out-after': `${this.live + this.fade}ms` };
    return (
      <div role="status" class={`${css.toast} ${css[theme.gravity]}`} style={{ ...ToastTheme.style(theme), ...times }}>
        {children}
      </div>
    );
  }
}
