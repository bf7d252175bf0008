// Draws one page of a PDF document while it is in sight or near: a long document would fill the memory.
import type { PDFPageProxy, RenderTask } from 'pdfjs-dist';
import { logFailure } from '~/toolkit/log_failure';

/** A picture has no more pixels than this, however large the page is shown. */
const mostPixels = 8_000_000;
/** Milliseconds for which a page must have kept its size to be drawn anew. */
const rest = 150;

/**
 * Fills the box with the page, also when its width changes, until the returned function is called. The box stands in a
 * column of pages, and that in the area that scrolls.
 */
export function drawPage(box: HTMLElement, page: PDFPageProxy): () => void {
  let isNear = false;
  let task: RenderTask | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const stop = () => {
    clearTimeout(timer);
    task?.cancel();
    task = undefined;
  };

  const draw = async () => {
    stop();
    const { width, height } = page.getViewport({ scale: 1 });
    const wanted = (box.clientWidth * devicePixelRatio) / width;
    const viewport = page.getViewport({ scale: Math.min(wanted, Math.sqrt(mostPixels / (width * height))) });
    const canvas = document.createElement('canvas');
    canvas.width = viewport.width;
    canvas.height = viewport.height;
    const drawing = page.render({ canvas, viewport });
    task = drawing;
    try {
      await drawing.promise;
      // For screen readers the page is a picture that says its text.
      canvas.role = 'img';
      canvas.ariaLabel = await textOf(page);
      if (task === drawing) box.replaceChildren(canvas);
    } catch (error) {
      if (task === drawing) logFailure('A page of the document was not drawn', error);
    }
  };

  const sight = new IntersectionObserver(
    (changes) => {
      // A busy phone tells of several at once.
      isNear = changes.at(-1)?.isIntersecting === true;
      if (isNear) return draw();
      stop();
      box.replaceChildren();
      page.cleanup();
    },
    { root: box.parentElement?.parentElement, rootMargin: '50%' },
  );
  const size = new ResizeObserver(() => {
    clearTimeout(timer);
    if (isNear) timer = setTimeout(draw, rest);
  });
  sight.observe(box);
  size.observe(box);
  return () => {
    sight.disconnect();
    size.disconnect();
    stop();
  };
}

async function textOf(page: PDFPageProxy): Promise<string> {
  const { items } = await page.getTextContent();
  return items.map((item) => ('str' in item ? item.str : '')).join(' ');
}
