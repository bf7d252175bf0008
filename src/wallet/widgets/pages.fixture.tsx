// For tests of elements: shows pages in a real navigator, and provides the wallet's texts.
import { type ComponentChildren, createRef } from 'preact';
import type { JsonObject } from '~/host/json';
import { AppLocale } from '~/ravel_app/localization/app_locale';
import { LocalizationProvider } from '~/ravel_app/localization/localization_provider';
import { mergeDeep } from '~/ravel_app/localization/merge_deep';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { baseTexts } from '~/wallet/texts/base';
import { deferredTexts } from '~/wallet/texts/deferred';
import { mount } from '~standin/driver/mount';

class App extends AppLocale(State<{ texts: JsonObject; children: ComponentChildren }>) {
  readonly localization = new LocalizationProvider({ preferences: new Map(), locale: 'ru_RU' });
  readonly localized = mergeDeep(baseTexts, deferredTexts, this.props.texts);

  build(): ComponentChildren {
    return this.props.children;
  }
}

/**
 * Opens the pages whose names are in `stack`, bottom to top. `pages` maps names to pages. Any other name opens an empty
 * page.
 */
export async function startPages(pages: Record<string, ComponentChildren>, stack: string[], texts: JsonObject = {}) {
  const ref = createRef<Navigator>();
  const root = mount(
    <App texts={texts}>
      <Navigator
        ref={ref}
        routeFor={({ name = '', arguments: args }) => new Route(() => pages[name], { name, arguments: args })}
      />
    </App>,
  );
  const navigator = ref.current as Navigator;
  for (const name of stack) await navigator.openNamed(name);
  return { root, navigator, names: () => navigator.routes.map(({ settings }) => settings.name) };
}
