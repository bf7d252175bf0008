// Collapsible block with an animation. A form value determines whether the block is open.
import { type ComponentChildren, createRef } from 'preact';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { State } from '~/toolkit/state';
import css from './collapse.module.css';

type Props = {
  /** The block is open while this value is true. */
  expanded: FormControl<boolean>;
  /** Called when the block has finished opening or closing. */
  onAnimationEnd?(): void;
  /** Whether an opened block is scrolled to the middle of the screen. */
  scrollIntoView?: boolean;
  /**
   * If true, the children aren't drawn until the block is first opened. Don't use this for form fields, because a field
   * that isn't drawn can't show an error.
   */
  lazy?: boolean;
  /** CSS padding around the children. It is animated together with them. */
  padding?: string;
  children: ComponentChildren;
};

/** In milliseconds. Must be the same as in `collapse.module.css`. */
const duration = 400;

export class CollapseWidget extends UnSubscriber(State<Props>) {
  private readonly node = createRef<HTMLDivElement>();
  private isOpen = this.props.expanded.value === true;
  private isBuilt = this.isOpen || !this.props.lazy;
  private timer: ReturnType<typeof setTimeout> | undefined;

  override initState(): void {
    super.initState();
    this.subscriptions.add(this.props.expanded.valueChanges.subscribe(() => this.startAnimation()));
    this.subscriptions.add(() => clearTimeout(this.timer));
  }

  build(): ComponentChildren {
    const { padding, children } = this.props;
    const state = this.isOpen ? css.open : css.closed;
    return (
      <div ref={this.node} class={`${css.collapse} ${state} ${this.timer === undefined ? '' : css.moving}`}>
        <div class={css.content}>{this.isBuilt && <div style={{ padding }}>{children}</div>}</div>
      </div>
    );
  }

  private startAnimation(): void {
    const isOpen = this.props.expanded.value === true;
    if (isOpen === this.isOpen) return;
    this.isOpen = isOpen;
    this.isBuilt ||= isOpen;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.finishAnimation(), duration);
    this.redraw();
  }

  private finishAnimation(): void {
    const { scrollIntoView, onAnimationEnd } = this.props;
    this.timer = undefined;
    this.redraw();
    if (scrollIntoView && this.isOpen) this.node.current?.scrollIntoView({ block: 'center', behavior: 'smooth' });
    onAnimationEnd?.();
  }
}
