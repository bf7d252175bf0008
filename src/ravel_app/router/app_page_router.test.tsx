// The settings of a route group apply to all its pages: what is loaded first, how they open, and their layouts.
import type { ComponentChildren } from 'preact';
import { afterEach, expect, test, vi } from 'vitest';
import { Injector } from '~/ravel_app/injector/injector';
import { provide, serviceKey } from '~/ravel_app/injector/provider';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { Route } from '~/toolkit/route';
import { type Context, State } from '~/toolkit/state';
import { mount, settled } from '~standin/driver/mount';
import { AppPageRouter, PageRoute } from './app_page_router';
import { registerLayouts } from './layout_resolver';
import { AdaptiveModalTheme, modalOptions } from './modal_options';
import type { PageRouter } from './page_router';

afterEach(() => {
  Injector.rootProviders.clear();
  Injector.childInjectors.clear();
  Injector.activeModulePath = undefined;
});

const open = async (pages: AppPageRouter, name: string) => pages.routeOf(await pages.load(pages.find(name)));
const drawn = (route: Route) => mount(route.build({} as Context)).innerHTML;
const box = (name: string) => (content: ComponentChildren) => <div class={name}>{content}</div>;
const page = () => 'page';

test('services of a route group override those of the groups around it, and are created only once', async () => {
  const key = serviceKey<string>;
  let made = 0;
  const list = (...names: string[]) => {
    made++;
    return names.map((name) => provide(key(name), () => names.join()));
  };
  const loader = async () => Injector.createProvider(list('late', 'shared'));
  const pages = new AppPageRouter([
    {
      path: 'outer',
      loader,
      providers: async () => list('own', 'shared'),
      children: [
        { path: '', builder: page },
        { path: 'inner', providers: async () => list('shared', 'deep'), children: [{ path: 'page', builder: page }] },
      ],
    },
    { path: 'other', loader, children: [{ path: '', builder: page }] },
  ]);
  const found = async (name: string) => {
    Injector.activeModulePath = (await open(pages, name)).modulePath;
    return ['shared', 'own', 'late', 'deep'].map((service) => Injector.find(key(service)));
  };
  expect(await found('outer')).toEqual(['own,shared', 'own,shared', 'late,shared', undefined]);
  expect(await found('outer/inner/page')).toEqual(['shared,deep', 'own,shared', 'late,shared', 'shared,deep']);
  // A covered page can be redrawn at any time, so it must still find the services of its own group.
  expect(await found('other')).toEqual(['late,shared', 'own,shared', 'late,shared', 'shared,deep']);
  await Promise.all([found('outer'), found('other')]);
  expect(made).toBe(3);
});

test('a page opens only after the deferred services and texts are loaded, unless the route table says `opensWithoutDeferred`', async () => {
  const loadDeferred = vi.fn(async () => {});
  const rows = [
    { path: 'first', builder: page, opensWithoutDeferred: true },
    { path: 'other', builder: page },
  ] as const;
  const pages = new AppPageRouter([{ path: 'group', children: rows }], undefined, loadDeferred);
  pages.preload(pages.find('group/first'));
  await open(pages, 'group/first');
  expect(loadDeferred).not.toHaveBeenCalled();
  await open(pages, 'group/other');
  expect(loadDeferred).toHaveBeenCalledOnce();
});

test("a row's loader finishes before its page is built, and is called again only after a failure", async () => {
  const answers = [() => Promise.reject(new Error('offline')), async () => 'code'];
  let code = '';
  const loader = async () => {
    code = (await answers.shift()?.()) ?? 'asked too often';
  };
  const pages = new AppPageRouter([{ path: 'page', loader, builder: () => code }]);
  await expect(open(pages, 'page')).rejects.toThrow('Deferred library page was not loaded');
  expect(drawn(await open(pages, 'page'))).toBe('code');
  expect(drawn(await open(pages, 'page'))).toBe('code');
});

test('preloads pages only while online and only once, but loads a page again if preloading has failed', async () => {
  const asked: string[] = [];
  const loaderOf = (name: string, isThere: boolean) => async () => {
    asked.push(name);
    if (!isThere && asked.filter((each) => each === name).length === 1) throw new Error('offline');
    return page;
  };
  const pages = new AppPageRouter([
    { path: 'there', loader: loaderOf('there', true) },
    { path: 'late', loader: loaderOf('late', false) },
  ]);
  const preload = () => {
    for (const name of ['there', 'late']) pages.preload(pages.find(name));
  };
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  preload();
  isOnline.mockRestore();
  expect(asked).toEqual([]);
  preload();
  await settled();
  for (const name of ['there', 'late']) expect(drawn(await open(pages, name))).toBe('page');
  expect(asked).toEqual(['there', 'late', 'late']);
});

test.each<[string, PageRouter['layout'], PageRouter['layout'], string, string]>([
  ['a page in a group', box('group'), box('page'), 'page', '<div class="group"><div class="page">page</div></div>'],
  [
    'a group that opens its pages as sheets',
    { layout: box('group'), modal: true },
    box('page'),
    'sheet',
    '<div class="group"><div class="page">page</div></div>',
  ],
  ['a group that opens its pages as dialogs', { popup: true }, undefined, 'fade', 'page'],
  [
    'a page that opens as a sheet itself',
    box('group'),
    { layout: box('page'), modal: true },
    'sheet',
    '<div class="page">page</div>',
  ],
])('opens a page with the right look and layouts: %s', async (_name, groupLayout, layout, look, html) => {
  const pages = new AppPageRouter([
    { path: 'group', layout: groupLayout, children: [{ path: '', layout, builder: page }] },
  ]);
  const route = await open(pages, 'group');
  expect(route).toBeInstanceOf(PageRoute);
  expect([route.look, drawn(route)]).toEqual([look, html]);
});

test('a page with an unknown layout is shown without a layout, and the layout is reported as missing', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  registerLayouts({ wide: box('wide') });
  const pages = new AppPageRouter(['wide', 'wdie'].map((name) => ({ path: name, layout: name, builder: page })));
  expect(drawn(await open(pages, 'wide'))).toBe('<div class="wide">page</div>');
  expect(drawn(await open(pages, 'wdie'))).toBe('page');
  expect(log.mock.calls).toEqual([['No layout "wdie"']]);
});

test('a theme can let sheets, but not dialogs, extend under the system bars', () => {
  class Place extends State {
    build = () => (['modal', 'popup'] as const).map((kind) => modalOptions(kind, true).safeArea?.(this)).join();
  }
  const seen = [[], [AdaptiveModalTheme.with({ useSafeArea: false })]].map(
    (themes) =>
      mount(
        <CascadeTheme themes={themes}>
          <Place />
        </CascadeTheme>,
      ).textContent,
  );
  expect(seen).toEqual(['true,true', 'false,true']);
});
