// The frame of every dialog: a card in the middle of what the on-screen keyboard leaves free.
import type { ComponentChildren } from 'preact';
import { ScrollArea } from '~/toolkit/scroll_area';
import { State } from '~/toolkit/state';
import css from './dialog_layout.module.css';
import { Frame } from './frame';

type Props = {
  /** That of the page when unset. */
  title?: string;
  children?: ComponentChildren;
};

export class DialogLayout extends Frame(State<Props>) {
  build(): ComponentChildren {
    const { title = this.host?.title, children } = this.props;
    return (
      <ScrollArea class={css.dialog}>
        {title && <h1 class={css.title}>{title}</h1>}
        {children}
      </ScrollArea>
    );
  }
}

export const dialogLayout = (page: ComponentChildren) => <DialogLayout>{page}</DialogLayout>;
