// Shows a PDF document of the bank or of another site inside the module. The document isn't stored on the phone.
import type { ComponentChildren } from 'preact';
import { EMPTY, finalize, type Observable } from 'rxjs';
import { DioClient } from '~/morvel_core/api_client/dio_client';
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { MobileHeader } from '~/morvel_widgets/layout/mobile_header';
import { Page } from '~/ravel_app/async_page/page';
import { ApiClient, type DownloadDto } from '~/ravel_app/http/api_client';
import { Icon } from '~/ravel_app/icons/icon';
import { Injector } from '~/ravel_app/injector/injector';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { PdfDocument } from './pdf_document';
import css from './pdf_view.module.css';

/**
 * Arguments of the page:
 *
 * - `url`: a path on the bank's server, or a complete address.
 * - `fileName`: the title.
 * - `apiClient`: for paths on the bank's server, replaces the application's client.
 * - `downloadButton`: a function that is called when the customer taps the download icon in the title bar. Without this
 *   function there is no icon.
 */
export class PdfViewPage extends MobileHeader(Page) {
  private bytes: Uint8Array | undefined;
  private loading = true;

  override onInitPage(): void {
    const { fileName, url } = this.params;
    RouterLayout.of(this)?.setPage(this);
    this.setTitle(typeof fileName === 'string' ? fileName : '');
    const download = typeof url === 'string' && url ? this.download(url) : EMPTY;
    this.subscriptions.add(
      download.pipe(finalize(() => this.end())).subscribe({
        next: ({ bytes }) => {
          this.bytes = bytes;
        },
        // The client has already logged the failure, and the page shows that there is no document.
        error: () => {},
      }),
    );
  }

  getActionWidget(): ComponentChildren {
    const { downloadButton } = this.params;
    if (typeof downloadButton !== 'function') return null;
    return (
      <button class={css.action} type="button" aria-label="Скачать" onClick={() => downloadButton()}>
        <Icon name="download" />
      </button>
    );
  }

  build(): ComponentChildren {
    if (this.loading) return <StandardProgress />;
    if (this.bytes) return <PdfDocument bytes={this.bytes} onFailure={() => this.fail()} />;
    return (
      <p class={css.message} role="alert">
        {this.l10n('errorLoadPdfTitle')}
      </p>
    );
  }

  private end(): void {
    this.loading = false;
    this.redraw();
  }

  private fail(): void {
    this.bytes = undefined;
    this.redraw();
  }

  private download(url: string): Observable<DownloadDto> {
    const { apiClient } = this.params;
    let client = apiClient instanceof ApiClient ? apiClient : Injector.get(ApiClient);
    // The bank's client would put the address of its server in front of a complete address. So use a client without a
    // server. It also sends no cookies, so no other site gets the customer's session.
    if (!url.startsWith('/')) {
      const { securityContext } = client;
      client = Object.assign(new DioClient(), { securityContext });
    }
    return client.download(url, { httpMethod: 'GET', contentType: 'application/pdf', needOpen: false });
  }
}
