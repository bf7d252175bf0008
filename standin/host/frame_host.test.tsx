// Tests which page becomes the host of a module that runs in a frame.
import { afterEach, expect, test } from 'vitest';
import { HostPort } from '~/host/host_port';
import clientUrl from './frame_client.ts?url';
import { onModuleStart } from './frame_host';
import { MemoryHost } from './memory_host';

const cleanups: (() => void)[] = [];
afterEach(() => {
  for (const step of cleanups.splice(0)) step();
});

/** Shows a page in a frame. Resolves with the frame once the page has asked for a host. */
async function open(html: string, connect: Parameters<typeof onModuleStart>[1], sandbox?: string) {
  const frame = document.createElement('iframe');
  if (sandbox) frame.setAttribute('sandbox', sandbox);
  document.body.append(frame);
  cleanups.push(() => frame.remove(), onModuleStart(frame, connect));
  const started = new Promise<void>((resolve) => {
    const listen = ({ source }: MessageEvent) => source === frame.contentWindow && resolve();
    window.addEventListener('message', listen);
    cleanups.push(() => window.removeEventListener('message', listen));
  });
  const page = URL.createObjectURL(new Blob([html], { type: 'text/html' }));
  cleanups.push(() => URL.revokeObjectURL(page));
  frame.src = page;
  await started;
  return frame;
}

test("the page around a frame becomes the host of a module there, but not of another site's page", async () => {
  const connected: string[] = [];
  const module = `<script type="module" src="${new URL(clientUrl, window.location.href)}"></script>`;
  const frame = await open(module, (wire) => {
    connected.push('module');
    new MemoryHost(wire, { locale: 'en_GB' });
  });
  const foreign = `<script>parent.postMessage('tolmoHost', '*', [new MessageChannel().port2])</script>`;
  await open(foreign, () => connected.push('page of another origin'), 'allow-scripts');
  await open(module, () => connected.push('module in another frame'));
  expect(connected).toEqual(['module', 'module in another frame']);

  const wire = frame.contentWindow?.tolmoHost;
  if (!wire) throw new Error('frame_client.ts has not set window.tolmoHost');
  expect(await new HostPort(wire).call('system', 'hello')).toMatchObject({ locale: 'en_GB' });
});
