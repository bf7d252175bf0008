// Gives services access to the navigators. Services aren't part of the element tree, so they can't search it.
import { createRef } from 'preact';
import type { Navigator } from '~/toolkit/navigator';
import type { Route } from '~/toolkit/route';
import type { ProxyNavigator } from './proxy_navigator';

export class NavigatorKey {
  readonly stack = createRef<Navigator>();
  readonly root = createRef<ProxyNavigator>();

  /** The navigator that holds the route stack. It opens pages without checking their guards. */
  get currentState(): Navigator {
    return required(this.stack.current);
  }

  /** The topmost route. Undefined until the first page has opened. */
  get currentRoute(): Route | undefined {
    return this.stack.current?.current;
  }

  /** The navigator that pages use. It checks guards. */
  get rootState(): ProxyNavigator {
    return required(this.root.current);
  }
}

function required<T>(state: T | null): T {
  if (!state) throw new Error('The application is not drawn yet');
  return state;
}
