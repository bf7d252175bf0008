// The card that pages put around a block of content.
import type { ComponentChildren } from 'preact';
import css from './substrate.module.css';

/** A card within a card is none. */
export function Substrate({ children }: { children: ComponentChildren }) {
  return <div class={css.substrate}>{children}</div>;
}
