// Shows an icon in the colour of the text around it.
import { addressOf } from './icons_resolver';

type Props = { name: string; size?: number; class?: string };

/**
 * The names are those in first_icons.json and deferred_icons.json and those of the modules' icons. Screen readers ignore
 * icons, so a button without text needs a label.
 */
export function Icon({ name, size = 24, class: className }: Props) {
  return (
    <svg class={className} width={size} height={size} stroke-width={strokeWidth(size)} aria-hidden="true">
      <use href={addressOf(name)} />
    </svg>
  );
}

/**
 * Line width in the icon's units, of which it is 24 wide. Lines are thicker in small icons, so that they stay readable,
 * and thinner in large ones, so that they don't look bold.
 */
function strokeWidth(size: number): number {
  if (size < 20) return 2;
  return size > 30 ? 1.5 : 1.75;
}
