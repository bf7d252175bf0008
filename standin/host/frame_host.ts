// The counterpart of frame_client.ts in the page that simulates the bank's app. That page answers the module directly,
// and uses the development server only for what a page can't do itself.
import type { HostWire } from '~/host/host_port';

/**
 * Calls `connect` whenever the module starts in the frame, until the returned function is called. Ignores other frames
 * and pages of other origins. Call this before setting the frame's address, otherwise the first start is missed.
 */
export function onModuleStart(frame: HTMLIFrameElement, connect: (wire: HostWire) => void): () => void {
  const listen = ({ source, origin, data, ports: [port] }: MessageEvent) => {
    const isModule = source === frame.contentWindow && origin === window.location.origin;
    if (isModule && data === 'tolmoHost' && port) connect(port);
  };
  window.addEventListener('message', listen);
  return () => window.removeEventListener('message', listen);
}
