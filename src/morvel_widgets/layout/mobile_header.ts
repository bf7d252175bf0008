// Mixin for pages that have an action, such as an icon, in the title bar.
import type { ComponentChildren } from 'preact';
import { type AbstractClass, mixin } from '~/toolkit/mixin';
import type { State } from '~/toolkit/state';

/** The page must register itself with `RouterLayout.setPage`. Otherwise the title bar doesn't show the action. */
export const MobileHeader = mixin(<B extends AbstractClass<State>>(Base: B) => {
  abstract class MobileHeader extends Base {
    abstract getActionWidget(): ComponentChildren;
  }
  return MobileHeader;
});
