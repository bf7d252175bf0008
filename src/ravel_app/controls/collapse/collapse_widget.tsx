// A block that opens and closes with a form value, sliding.
import type { ComponentChildren } from 'preact';
import { FormController } from '~/ravel_app/controls/element/form_controller';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { State } from '~/toolkit/state';
import css from './collapse.module.css';

type Props = {
  /** Open while it is true. */
  expanded: FormControl<boolean>;
  /** Called when the block has come to rest after a change. */
  onAnimationEnd?(): void;
  /** There from the start, so that errors reach the fields of a closed block. */
  children: ComponentChildren;
};

/** As in the style sheet. */
const duration = 400;

export class CollapseWidget extends FormController(State<Props>) {
  readonly controller = this.props.expanded;
  private timer: ReturnType<typeof setTimeout> | undefined;

  override emitFromController(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.rest(), duration);
    this.redraw();
  }

  override dispose(): void {
    clearTimeout(this.timer);
    super.dispose();
  }

  build(): ComponentChildren {
    const state = this.controller.value === true ? css.open : css.closed;
    return (
      <div class={`${css.collapse} ${state} ${this.timer === undefined ? '' : css.moving}`}>
        <div class={css.content}>{this.props.children}</div>
      </div>
    );
  }

  private rest(): void {
    this.timer = undefined;
    this.redraw();
    this.props.onAnimationEnd?.();
  }
}
