// The rounded edge of the card that a list lies on, with its soft shadow: as if the page below it ended there.
import css from './shadow_side.module.css';

type Props = { direction?: 'top' | 'bottom'; withoutShadow?: boolean };

export const ShadowSide = ({ direction = 'top', withoutShadow }: Props) => (
  <div class={`${css.side} ${css[direction]} ${withoutShadow ? css.withoutShadow : ''}`} />
);
