// Icons by name, in the colour of the text around them.
import icons from './icons.json';
import sprite from './icons.svg';

type Props = { name: string; size?: number; class?: string };

export function hasIcon(name: string): boolean {
  return Object.hasOwn(icons, name);
}

/** An unknown name draws nothing. Screen readers skip icons: a button that has no text needs a label. */
export function Icon({ name, size = 24, class: className }: Props) {
  if (!hasIcon(name)) return null;
  return (
    <svg class={className} width={size} height={size} stroke-width={strokeWidth(size)} aria-hidden="true">
      <use href={`${sprite}#${name}`} />
    </svg>
  );
}

/** In units of the drawing, which is 24 wide: small icons stay readable, large ones don't look bold. */
function strokeWidth(size: number): number {
  if (size < 20) return 2;
  return size > 30 ? 1.5 : 1.75;
}
