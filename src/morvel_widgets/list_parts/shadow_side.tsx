// The upper or lower edge of the card behind a list, with rounded corners and a soft shadow.
import css from './shadow_side.module.css';

type Props = { direction?: 'top' | 'bottom'; withoutShadow?: boolean };

export const ShadowSide = ({ direction = 'top', withoutShadow }: Props) => (
  <div class={`${css.side} ${css[direction]} ${withoutShadow ? css.withoutShadow : ''}`} />
);
