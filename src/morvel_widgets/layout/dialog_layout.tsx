// The frame of the dialogs in which the customer confirms something: a card in the middle of the area that the keyboard
// leaves free.
import type { ComponentChildren } from 'preact';
import { replaceable } from '~/ravel_app/app/replaceable';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import css from './dialog_layout.module.css';
import { Frame } from './frame';
import { type Size, ViewSizeNotifier } from './view_size_notifier';

type Props = {
  /** Shown until the page in the dialog sets a title. */
  title?: string;
  children?: ComponentChildren;
};

/** Elements in the dialog can find this layout with `nearest(context, DefaultDialogLayout)`. */
export class DefaultDialogLayout extends Frame(State<Props>) {
  /** The size of the content. Undefined until the content is laid out. */
  size: Size | undefined;

  get isMobile(): boolean {
    return !matchMedia('(min-width: 1267px)').matches;
  }

  build(): ComponentChildren {
    const title = this.routerLayout?.title || this.props.title;
    return (
      <div ref={(dialog) => this.nameDialog(dialog)} class={css.dialog}>
        <ScrollArea class={css.body}>
          <ViewSizeNotifier onSize={this.keepSize}>
            {title && <h1 class={css.title}>{title}</h1>}
            {this.props.children}
          </ViewSizeNotifier>
        </ScrollArea>
      </div>
    );
  }

  private readonly keepSize = (size: Size): void => {
    this.size = size;
  };
}

export const DialogLayout = replaceable('DialogLayout', DefaultDialogLayout);
