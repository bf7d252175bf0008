// Turns a page found in the route table into a route: loaded, and standing in its layouts and texts.
import type { ComponentChildren } from 'preact';
import type { LayoutFunction } from '~/ravel_app/app/app_module';
import { Injector } from '~/ravel_app/injector/injector';
import type { Table } from '~/ravel_app/localization/merge_deep';
import { L10nInfo } from '~/ravel_app/localization/page_texts';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { Route } from '~/toolkit/route';
import type { Context } from '~/toolkit/state';
import { ExitAppWidget } from './exit_app_widget';
import { dataOf, type FoundPage } from './find_page';
import { modalOptions } from './modal_options';
import { type GroupPageRouter, isGroup, type LayoutInfo, type PageFunction, type PageRouter } from './page_router';
import { RouterLayout } from './router_layout';

/** Loading ends after this many milliseconds, or one stuck page would hold back all that are opened after it. */
const loadingTime = 30_000;

const pages = new WeakMap<PageRouter, PageFunction>();
const texts = new WeakMap<PageRouter, Table>();
const layouts = new Map<string, LayoutFunction>();

/** The layouts that the route table names. An unknown name leaves the page as it is. */
export function registerLayouts(...tables: Readonly<Record<string, LayoutFunction>>[]): void {
  for (const [name, layout] of tables.flatMap((table) => Object.entries(table))) layouts.set(name, layout);
}

/** The layout of this name, for dialogs that pages open from code. */
export function layoutOf(name: string): LayoutFunction {
  return layouts.get(name) ?? ((content) => content);
}

/** A route of a group with own services: they are the first that `Injector` looks in while the page is on top. */
export class PageRoute<T = unknown> extends Route<T> {
  modulePath: string | undefined;
}

/** Brings the page's code, its texts and its group's services. Each is brought once; a failure is tried again. */
export async function loadPage(found: FoundPage): Promise<void> {
  const { levels, name } = found;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('It took too long')), loadingTime);
  });
  try {
    await Promise.race([late, Promise.all([...levels.map(loadLevel), loadServices(moduleOf(found))])]);
  } catch (cause) {
    throw new Error(`Deferred library ${name} was not loaded`, { cause });
  } finally {
    clearTimeout(timer);
  }
}

async function loadLevel(row: PageRouter): Promise<void> {
  const locale = texts.has(row) ? undefined : row.locale?.();
  if (!isGroup(row) && !pages.has(row)) {
    const page = row.builder ?? (await row.loader?.());
    if (page) pages.set(row, page);
  }
  if (locale) texts.set(row, await locale);
}

async function loadServices(group: GroupPageRouter | undefined): Promise<void> {
  if (!group?.providers || Injector.childInjectors.has(group.path)) return;
  const services = await Injector.createProvider(await group.providers(), { needAddToRoot: false });
  Injector.childInjectors.set(group.path, services);
}

function moduleOf({ levels }: FoundPage): GroupPageRouter | undefined {
  return levels.findLast((level): level is GroupPageRouter => isGroup(level) && !!level.providers);
}

/** The route of a loaded page. Parts of its name replace arguments called the same. */
export function routeFor(found: FoundPage, args?: Dictionary): PageRoute {
  const { levels, name, params } = found;
  const own = layoutInfo(levels.at(-1) as PageRouter);
  const kind = own.modal ? 'modal' : own.popup ? 'popup' : undefined;
  // Only the outermost data decides this.
  const dismissible = levels.find((level) => level.data)?.data?.barrierDismissible !== false;
  const route = new PageRoute((context) => buildPage(found, context, kind !== undefined), {
    name,
    arguments: dictionary(args, params, kind === 'popup' ? { isModal: true } : {}),
    ...(kind && modalOptions(kind, dismissible)),
  });
  route.modulePath = moduleOf(found)?.path;
  return route;
}

/** Each level's texts stand inside its layout. A sheet or dialog has only its own layout, within all texts. */
function buildPage(found: FoundPage, context: Context, ownLayoutOnly: boolean): ComponentChildren {
  const page = found.levels.at(-1) as PageRouter;
  let content = pages.get(page)?.(context);
  if (ownLayoutOnly) content = applyLayout(page, content);
  for (const level of [...found.levels].reverse()) {
    const table = texts.get(level);
    if (table) content = <L10nInfo table={table}>{content}</L10nInfo>;
    if (!ownLayoutOnly) content = applyLayout(level, content);
  }
  return (
    <RouterLayout data={dataOf(found)}>
      <ExitAppWidget>{content}</ExitAppWidget>
    </RouterLayout>
  );
}

function layoutInfo({ layout }: PageRouter): LayoutInfo {
  return typeof layout === 'object' ? layout : { layout };
}

function applyLayout(row: PageRouter, content: ComponentChildren): ComponentChildren {
  const { layout } = layoutInfo(row);
  if (layout === undefined) return content;
  return (typeof layout === 'string' ? layoutOf(layout) : layout)(content);
}
