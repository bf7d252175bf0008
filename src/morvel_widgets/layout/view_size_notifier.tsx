// Reports the size of its content when the content is first laid out, and whenever the size changes.
import type { ComponentChildren } from 'preact';
import { State } from '~/toolkit/state';

export type Size = { readonly width: number; readonly height: number };

export class ViewSizeNotifier extends State<{ onSize(size: Size): void; children?: ComponentChildren }> {
  private readonly observer = new ResizeObserver(([entry]) => entry && this.props.onSize(entry.contentRect));

  override dispose(): void {
    this.observer.disconnect();
    super.dispose();
  }

  build(): ComponentChildren {
    return <div ref={this.watch}>{this.props.children}</div>;
  }

  private readonly watch = (element: HTMLElement | null): void => {
    if (element) this.observer.observe(element);
  };
}
