// The part of a page that scrolls. Controls inside find it with `nearest(context, ScrollArea)`.
import { type ComponentChildren, createRef } from 'preact';
import css from './scroll_area.module.css';
import { nearest, State } from './state';

type Props = { class?: string; children?: ComponentChildren };

/** A style sheet can make it `overflow: visible`, on low screens say. The area around it then scrolls in its stead. */
export class ScrollArea extends State<Props> {
  private readonly element = createRef<HTMLDivElement>();

  /** How far the content is scrolled, and how far it can be; both 0 before the first draw. */
  get offset(): number {
    return this.scroller?.scrollTop ?? 0;
  }

  get largestOffset(): number {
    const { scroller } = this;
    return scroller ? scroller.scrollHeight - scroller.clientHeight : 0;
  }

  /** The area's upper edge in the window. */
  get top(): number {
    return this.scroller?.getBoundingClientRect().top ?? 0;
  }

  jumpTo(offset: number): void {
    this.scroller?.scrollTo({ top: offset, behavior: 'instant' });
  }

  build(): ComponentChildren {
    return (
      <div ref={this.element} class={`${css.area} ${this.props.class ?? ''}`}>
        {this.props.children}
      </div>
    );
  }

  private get scroller(): HTMLElement | null {
    const { current } = this.element;
    const around = current && getComputedStyle(current).overflowY === 'visible' && nearest(this, ScrollArea);
    return around ? around.scroller : current;
  }
}
