// Types for the rows of the route table. A row is a page or a group of pages.
import type { ComponentChildren } from 'preact';
import type { Observable } from 'rxjs';
import type { JsonObject } from '~/host/json';
import type { LayoutFunction } from '~/ravel_app/app/app_module';
import type { Provider } from '~/ravel_app/injector/provider';
import type { Dictionary } from '~/toolkit/dictionary';
import type { Context } from '~/toolkit/state';

export type PageFunction = (context: Context) => ComponentChildren;

type Row = {
  /**
   * Segments joined by "/". A parameter such as ":id" matches any single segment. An empty path stands for a group's
   * first page.
   */
  readonly path: string;
  /**
   * The name of a registered layout, or a layout function. With `LayoutInfo`, the page can also open as a sheet or
   * dialog.
   */
  readonly layout?: string | LayoutFunction | LayoutInfo;
  /** Loads the texts of this page. In a group of routes, loads the texts for all pages that have none of their own. */
  readonly locale?: () => JsonObject | Promise<JsonObject>;
  /** Data that the page gets. It overrides the data of the groups around this row. */
  readonly data?: JsonObject;
  readonly guards?: readonly LayoutGuard[];
  /**
   * Sends the page's first request while the page's code is still loading. The page gets the reply with
   * `PageRoute.takePrefetched`.
   */
  readonly prefetch?: (params: Dictionary, data: JsonObject) => Observable<unknown> | undefined;
};

/**
 * A row that shows a page, redirects to another row or only checks guards. Keep the type with a required `loader` last:
 * if a row is incomplete, the compiler's message refers to the last type, and most rows need a `loader`.
 */
export type PageRow = Row & {
  readonly children?: undefined;
  readonly providers?: undefined;
  /**
   * Opens the page without waiting for the deferred services and texts. Before the page uses them, it must wait for
   * `ProxyNavigator.loadDeferred`, which loads them if necessary.
   */
  readonly opensWithoutDeferred?: true;
} & (
    | {
        readonly builder: PageFunction;
        /** Loads what the page needs. Finishes before the page is shown. */
        readonly loader?: () => Promise<unknown>;
        readonly redirect?: undefined;
      }
    | {
        /**
         * The path to which this row redirects, relative to the group that contains this row. For example, if the row
         * "old" redirects to "new", the name "old/7" becomes "new/7".
         */
        readonly redirect: string;
        readonly builder?: undefined;
        readonly loader?: undefined;
      }
    | {
        readonly guards: readonly LayoutGuard[];
        readonly builder?: undefined;
        readonly loader?: undefined;
        readonly redirect?: undefined;
      }
    | {
        /** Loads the page's code, which isn't part of the code that the application loads at the start. */
        readonly loader: () => Promise<PageFunction>;
        readonly builder?: undefined;
        readonly redirect?: undefined;
      }
  );

export type GroupPageRouter = Row & {
  readonly children: readonly PageRouter[];
  /** Loads what all pages of the group need. If several groups use the same function, it is called only once. */
  readonly loader?: () => Promise<unknown>;
  /**
   * Services of this group, created when one of its pages is first opened. On these pages, they take precedence over
   * the services of outer groups and of the application.
   */
  readonly providers?: () => Promise<readonly Provider[]>;
  /** Redirects to another row, like the `redirect` of a `PageRow`. */
  readonly redirect?: string;
  readonly builder?: undefined;
};

export type PageRouter = PageRow | GroupPageRouter;

export type LayoutInfo = {
  readonly layout?: string | LayoutFunction;
  /** Opens the page as a dialog that fades in. */
  readonly popup?: boolean;
  /** Opens the page as a sheet from below. Takes precedence over `popup`. */
  readonly modal?: boolean;
};

export type CheckGuardResult = {
  readonly canActivate: boolean;
  /** Name of the page that opens instead if `canActivate` is false. */
  readonly redirectTo?: string;
};

/** Decides whether the customer is allowed to open a page. Only the first emitted result is used. */
export type LayoutGuard = { checkGuard(context: Context): Observable<CheckGuardResult> };

export function isGroup(row: PageRouter): row is GroupPageRouter {
  return row.children !== undefined;
}
