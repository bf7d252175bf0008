// Gives the layouts around a page, such as the title bar, what they need from the page: its title, its data from the
// route table, and the page itself, which can provide an action for the title bar.
import type { ComponentChildren } from 'preact';
import type { JsonObject } from '~/host/json';
import { type Context, nearest, State } from '~/toolkit/state';

type Props = { data: JsonObject; children?: ComponentChildren };

/** Surrounds a page that is opened through the route table. A dialog that is opened from code has no `RouterLayout`. */
export class RouterLayout extends State<Props> {
  title = '';
  /** The page that provides an action for the title bar. Undefined if the page has no such action. */
  currentPage: State | undefined;
  /** A code by which layouts can recognise certain pages. */
  pageCode: string | undefined;
  private readonly listeners = new Set<() => void>();

  static of(context: Context): RouterLayout | undefined {
    return nearest(context, RouterLayout);
  }

  setTitle(title: string): void {
    this.title = title;
    this.notify();
  }

  setPage(page: State): void {
    this.currentPage = page;
    this.notify();
  }

  setPageCode(code: string): void {
    this.pageCode = code;
    this.notify();
  }

  /** Calls the listener after each change, until the returned function is called. */
  listen(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  build(): ComponentChildren {
    return this.props.children;
  }

  private notify(): void {
    for (const listener of [...this.listeners]) listener();
  }
}
