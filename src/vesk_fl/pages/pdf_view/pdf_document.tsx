// The viewer of PDF documents: the web view has none. Two fingers or a double tap make the pages larger.

import { GlobalWorkerOptions, getDocument, type PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import workerSrc from 'pdfjs-dist/legacy/build/pdf.worker.mjs?worker&url';
import type { ComponentChildren, RefCallback } from 'preact';
import { State } from '~/toolkit/state';
import { drawPage } from './draw_page';
import css from './pdf_view.module.css';
import { onPinch, type Point } from './pinch';

GlobalWorkerOptions.workerSrc = workerSrc;

const largestZoom = 4;
const doubleTapZoom = 2.5;

type Props = {
  /** The viewer takes the bytes over: the list is empty afterwards. */
  bytes: Uint8Array;
  /** This is no PDF document, or one that wants a password. */
  onFailure(): void;
};

export class PdfDocument extends State<Props> {
  private readonly document = getDocument({ data: this.props.bytes, isEvalSupported: false, verbosity: 0 });
  private pages: readonly { aspectRatio: number; ref: RefCallback<HTMLElement> }[] = [];
  private zoom = 1;

  override initState(): void {
    super.initState();
    this.load();
  }

  override dispose(): void {
    this.document.destroy();
    super.dispose();
  }

  build(): ComponentChildren {
    return (
      <div
        ref={this.viewerRef}
        class={css.viewer}
        onDblClick={(event) => this.zoomTo(this.zoom > 1 ? 1 : doubleTapZoom, event, event.currentTarget)}
      >
        <div class={css.pages}>
          {this.pages.map(({ aspectRatio, ref }) => (
            <div key={ref} ref={ref} class={css.page} style={{ aspectRatio }} />
          ))}
        </div>
      </div>
    );
  }

  private readonly viewerRef: RefCallback<HTMLElement> = (viewer) => {
    if (viewer) return onPinch(viewer, (factor, middle) => this.zoomTo(this.zoom * factor, middle, viewer));
  };

  private async load(): Promise<void> {
    try {
      const document = await this.document.promise;
      const numbers = Array.from({ length: document.numPages }, (_, index) => index + 1);
      this.pages = (await Promise.all(numbers.map((number) => document.getPage(number)))).map(toPage);
      this.redraw();
    } catch (error) {
      if (!this.mounted) return;
      console.warn(`The document can't be shown: ${error}`);
      this.props.onFailure();
    }
  }

  /** What is at the point stays there. */
  private zoomTo(wanted: number, { clientX, clientY }: Point, viewer: HTMLElement): void {
    const zoom = Math.min(Math.max(wanted, 1), largestZoom);
    const factor = zoom / this.zoom;
    this.zoom = zoom;
    const { left, top } = viewer.getBoundingClientRect();
    const [x, y] = [clientX - left, clientY - top];
    const { scrollLeft, scrollTop } = viewer;
    viewer.style.setProperty('--zoom', String(zoom));
    viewer.scrollTo((scrollLeft + x) * factor - x, (scrollTop + y) * factor - y);
  }
}

function toPage(page: PDFPageProxy) {
  const { width, height } = page.getViewport({ scale: 1 });
  const ref: RefCallback<HTMLElement> = (box) => (box ? drawPage(box, page) : undefined);
  return { aspectRatio: width / height, ref };
}
