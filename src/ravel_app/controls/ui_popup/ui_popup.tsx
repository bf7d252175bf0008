// A list of rows at a control: beneath it, or above it where the page has no room, and as wide as the control.
import { type ComponentChildren, createRef } from 'preact';
import { Motion } from '~/toolkit/motion';
import { routeOf } from '~/toolkit/route_view';
import { ScrollArea } from '~/toolkit/scroll_area';
import { nearest, State } from '~/toolkit/state';
import css from './ui_popup.module.css';

type PopupRow = { content: ComponentChildren; selected?: boolean; choose(): void };

type Props = {
  /** Read at each draw while the list is shown: it follows when its owner is drawn again. */
  rows(): readonly PopupRow[];
  /** The control, which must have the focus when the list is shown. `open` is for its `aria-expanded`. */
  children(open: boolean): ComponentChildren;
};

const duration = 300;

/**
 * Its owner opens it through a `ref`. It closes when a row is chosen, on a touch elsewhere, on the way back and on
 * Escape. When the focus moves to another control it is gone at once.
 */
export class UiPopup extends State<Props> {
  private readonly anchor = createRef<HTMLDivElement>();
  private readonly motion = new Motion();
  private open = false;
  private closing = false;
  private release = () => {};

  /** Without rows nothing opens. */
  show(): void {
    if (this.props.rows().length === 0) return;
    if (this.closing) this.motion.animateTo(1, duration);
    this.closing = false;
    this.open = true;
    this.redraw();
  }

  async hide(): Promise<void> {
    if (!this.open || this.closing) return;
    this.closing = true;
    await this.motion.animateTo(0, duration);
    if (this.closing) this.remove();
  }

  toggle(): void {
    if (this.open) this.hide();
    else this.show();
  }

  /** Closes the list at once. */
  remove(): void {
    this.open = false;
    this.closing = false;
    this.redraw();
  }

  build(): ComponentChildren {
    const rows = this.open ? this.props.rows() : [];
    return (
      <div ref={this.anchor} class={css.anchor}>
        {this.props.children(rows.length > 0)}
        {rows.length > 0 && (
          <div ref={this.onList} class={css.list} role="listbox" popover="manual" tabIndex={-1}>
            {rows.map(({ content, selected = false, choose }, index) => (
              <button
                key={index}
                class={css.row}
                type="button"
                role="option"
                aria-selected={selected}
                tabIndex={-1}
                // The control keeps the focus, and an input its keyboard.
                onMouseDown={(event) => event.preventDefault()}
                onClick={() => {
                  choose();
                  this.hide();
                }}
              >
                {content}
              </button>
            ))}
          </div>
        )}
      </div>
    );
  }

  /** Called with the list when it has come, and with nothing before it goes. */
  private readonly onList = (list: HTMLElement | null): void => {
    this.release();
    this.release = () => {};
    const anchor = this.anchor.current;
    if (!list || !anchor) return;
    const control = document.activeElement as HTMLElement;
    list.showPopover();
    const above = this.isAbove(anchor, list);
    list.classList.toggle(css.above as string, above);
    place(list, anchor, above);

    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    document.addEventListener('scroll', () => place(list, anchor, above), options);
    window.addEventListener('resize', () => place(list, anchor, above), options);
    const isOutside = (target: EventTarget | null) => target && !anchor.contains(target as Node);
    document.addEventListener('pointerdown', ({ target }) => isOutside(target) && this.hide(), options);
    anchor.addEventListener('focusout', ({ relatedTarget }) => isOutside(relatedTarget) && this.remove(), options);
    anchor.addEventListener(
      'keydown',
      (event) => {
        const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
        if (event.key === 'Escape') this.hide();
        if (!step) return;
        event.preventDefault();
        const rows = [...list.children] as HTMLElement[];
        const next = rows.indexOf(document.activeElement as HTMLElement) + (above ? -step : step);
        (rows[next] ?? control).focus();
      },
      options,
    );
    const releaseBack = this.takeBack();
    const unbind = this.motion.bind(list, above ? growUp : growDown);
    this.motion.animateTo(1, duration);

    this.release = () => {
      listening.abort();
      releaseBack();
      if (list.contains(document.activeElement)) control.focus();
      this.motion.value = 0;
      unbind();
    };
  };

  /** What the page can still scroll counts as room; it is then scrolled until the whole list is seen. */
  private isAbove(anchor: HTMLElement, list: HTMLElement): boolean {
    const area = nearest(this, ScrollArea);
    const room = list.offsetHeight + 8;
    const missing = anchor.getBoundingClientRect().bottom + room - innerHeight;
    if (missing > (area ? area.largestOffset - area.offset : 0)) return true;
    anchor.style.scrollMarginBottom = `${room}px`;
    anchor.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    return false;
  }

  /** The way back closes the list first. */
  private takeBack(): () => void {
    const route = routeOf(this);
    const before = route?.backGuard;
    const guard = async () => {
      this.hide();
      return false;
    };
    if (route) route.backGuard = guard;
    return () => {
      if (route?.backGuard === guard) route.backGuard = before;
    };
  }
}

function place(list: HTMLElement, anchor: HTMLElement, above: boolean): void {
  const { top, bottom, left, width } = anchor.getBoundingClientRect();
  const side = above ? { bottom: `${innerHeight - top + 5}px` } : { top: `${bottom}px` };
  Object.assign(list.style, { left: `${left}px`, width: `${width}px`, ...side });
}

/** The list is uncovered from its control on; what is left of the distance is for its shadow. */
const growDown = (value: number) => ({ opacity: value, clipPath: `inset(-16px -16px ${hidden(value)})` });
const growUp = (value: number) => ({ opacity: value, clipPath: `inset(${hidden(value)} -16px -16px)` });
const hidden = (value: number) => `calc(${(1 - value) * 100}% - 16px)`;
