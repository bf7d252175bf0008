// Shows an icon in the colour of the text around it.
import { iconAddress } from './icons_resolver';

type Props = { name: string; size?: number; class?: string };

/**
 * `name` is a name from first_icons.json or deferred_icons.json, or the name of an icon that a module or the shell
 * provides. Screen readers ignore icons, so a button without text needs a label.
 */
export function Icon({ name, size = 24, class: className }: Props) {
  return (
    <svg class={className} width={size} height={size} stroke-width={strokeWidth(size)} aria-hidden="true">
      <use href={iconAddress(name)} />
    </svg>
  );
}

/**
 * Returns the line width in the icon's units. An icon is 24 units wide. Lines are thicker in small icons, so that they
 * stay readable, and thinner in large ones, so that they don't look bold.
 */
function strokeWidth(size: number): number {
  if (size < 20) return 2;
  return size > 30 ? 1.5 : 1.75;
}
