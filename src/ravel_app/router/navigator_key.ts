// How services, which stand outside the tree, reach the navigators.
import { createRef } from 'preact';
import type { Navigator } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import type { ProxyNavigator } from './proxy_navigator';

export class NavigatorKey {
  readonly stack = createRef<Navigator>();
  readonly root = createRef<ProxyNavigator>();

  /** The stack itself: opens pages without asking their guards. */
  get currentState(): Navigator {
    return required(this.stack.current);
  }

  /** The topmost route; none before the application is drawn. */
  get currentRoute(): Route | undefined {
    return this.stack.current?.current;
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
