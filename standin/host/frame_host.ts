// The other end of frame_client.ts. The page that plays the bank's app is itself the host's front, so nothing has to be
// relayed between two pages by a server; what a page can't do, it can ask of the development server.
import type { HostWire } from '~/host/host_port';

/**
 * Gives the wire to the module each time its page starts in the frame, until the returned function is called. Nobody
 * but that frame, on this page's own origin, is answered. Call it before the frame gets its address.
 */
export function onModuleStart(frame: HTMLIFrameElement, connect: (wire: HostWire) => void): () => void {
  const listen = ({ source, origin, data, ports: [port] }: MessageEvent) => {
    const isModule = source === frame.contentWindow && origin === window.location.origin;
    if (isModule && data === 'tolmoHost' && port) connect(port);
  };
  window.addEventListener('message', listen);
  return () => window.removeEventListener('message', listen);
}
