// A row or card that can be tapped as a whole.
import type { ComponentChildren } from 'preact';
import css from './card_ink_well.module.css';

/** `class` adds the page's own paddings, borders and height. Without `onTap`, the card is a plain `div`. */
export function CardInkWell(props: { onTap?(): void; class?: string; children: ComponentChildren }) {
  const { onTap, children } = props;
  const look = `${css.card} ${props.class ?? ''}`;
  if (!onTap) return <div class={look}>{children}</div>;
  return (
    <button class={look} type="button" onClick={onTap}>
      {children}
    </button>
  );
}
