// The blank first page. A customer who comes back to it is returned to the host's own screens.
import type { ComponentChildren } from 'preact';
import { NativeService } from '~/morvel_core/native_service';
import { Page } from '~/ravel_app/async_page/page';
import { Injector } from '~/ravel_app/injector/injector';
import { Route } from '~/toolkit/route';

export const blankPage = 'summary';

export class TolmoPage extends Page {
  /** If the page is opened with the argument `toNative`, it returns the customer to the host at once. */
  override onInitPage(): void {
    if (this.params.toNative === true) Injector.get(NativeService).popToNative();
  }

  build(): ComponentChildren {
    return <div style={{ flex: 1, background: 'var(--app-card-color)' }} />;
  }
}

/** Creates a route that shows the blank page immediately, without loading anything. */
export const blankRoute = () => new Route(() => <TolmoPage />, { name: blankPage });
