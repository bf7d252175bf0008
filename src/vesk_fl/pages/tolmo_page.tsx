// The blank first page. Whoever comes back to it goes on to the host's own screens.
import type { ComponentChildren } from 'preact';
import { NativeService } from '~/morvel_core/native_service';
import { Page } from '~/ravel_app/async_page/page';
import { Injector } from '~/ravel_app/injector/injector';
import { Route } from '~/toolkit/route';

export const blankPage = 'summary';

export class TolmoPage extends Page {
  /** Opened with `toNative`, it is the way out for a page that has finished. */
  override onInitPage(): void {
    if (this.params.toNative === true) Injector.get(NativeService).popToNative();
  }

  build(): ComponentChildren {
    return <div style={{ flex: 1, background: 'var(--app-card-color)' }} />;
  }
}

/** For a blank page that is to be there at once. */
export const blankRoute = () => new Route(() => <TolmoPage />, { name: blankPage });
