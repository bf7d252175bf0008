// How services, which stand outside the tree, reach the navigators.
import { createRef } from 'preact';
import type { Navigator } from '~/toolkit/navigator';
import type { ProxyNavigator } from './proxy_navigator';

export class NavigatorKey {
  readonly current = createRef<Navigator>();
  readonly root = createRef<ProxyNavigator>();

  /** The stack itself: opens pages without asking their guards. */
  get currentState(): Navigator {
    return required(this.current.current);
  }

  /** The navigator that pages use. */
  get rootState(): ProxyNavigator {
    return required(this.root.current);
  }
}

function required<T>(state: T | null): T {
  if (!state) throw new Error('The application is not drawn yet');
  return state;
}
