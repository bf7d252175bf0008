// Icons by name, in the colour of the text around them.
import { addressOf } from './icons_resolver';

type Props = { name: string; size?: number; class?: string };

/**
 * Names are those of first_icons.json, late_icons.json and the modules. Screen readers skip icons: a button without text
 * needs a label.
 */
export function Icon({ name, size = 24, class: className }: Props) {
  return (
    <svg class={className} width={size} height={size} stroke-width={strokeWidth(size)} aria-hidden="true">
      <use href={addressOf(name)} />
    </svg>
  );
}

/** In units of the drawing, which is 24 wide: small icons stay readable, large ones don't look bold. */
function strokeWidth(size: number): number {
  if (size < 20) return 2;
  return size > 30 ? 1.5 : 1.75;
}
