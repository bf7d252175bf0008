// A vertical list with separators, headers over groups of items, and a request for more items near its end. It stands in
// the page's own scroll area.
import type { ComponentChildren } from 'preact';
import { State } from '~/toolkit/state';
import css from './separated_group.module.css';

type Props<T> = {
  /** Each item is an object of its own: a row keeps its state for as long as its item is in the list. */
  items: readonly T[];
  itemBuilder(item: T, index: number): ComponentChildren;
  /** Between two items of one group. */
  separator?: ComponentChildren;
  /** What the items of a group have in common. */
  headerHash?(item: T): string;
  /** The header over the group that begins with this item. */
  headerBuilder?(item: T): ComponentChildren;
  /** Stands at the end while there may be more. */
  loader?: ComponentChildren;
  /** Called once for each last item when it comes near, and again when the customer comes back to it. */
  moreLoad?(): void;
  /** There is nothing more to load. */
  allUploaded?: boolean;
};

export function SeparatedGroup<T>(props: Props<T>) {
  const { items, itemBuilder, separator, headerHash, headerBuilder, loader, moreLoad, allUploaded } = props;
  const head = (item: T, previous: T | undefined): ComponentChildren => {
    if (headerHash && (previous === undefined || headerHash(item) !== headerHash(previous)))
      return headerBuilder?.(item);
    return previous !== undefined && separator;
  };
  return (
    <ul class={css.list}>
      {items.map((item, index) => (
        <li key={item} class={css.row}>
          {head(item, items[index - 1])}
          {itemBuilder(item, index)}
        </li>
      ))}
      {!allUploaded && loader && <li>{loader}</li>}
      {!allUploaded && moreLoad && <End key={items.at(-1)} onNear={moreLoad} />}
    </ul>
  );
}

/** Lies over the last stretch of the list and tells when that can be seen. */
class End extends State<{ onNear(): void }> {
  private readonly observer = new IntersectionObserver((entries) => {
    if (entries.some((entry) => entry.isIntersecting)) this.props.onNear();
  });

  private readonly watch = (node: Element | null): void => {
    if (node) this.observer.observe(node);
    else this.observer.disconnect();
  };

  build(): ComponentChildren {
    return <li ref={this.watch} class={css.end} aria-hidden="true" />;
  }
}
