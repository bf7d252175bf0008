// How the host's reply tells whether it has opened a file.
import { expect, test } from 'vitest';
import { HostPort } from '~/host/host_port';
import { serveFileOpener } from '~standin/host/files_channel';
import { memoryHost } from '~standin/host/memory_host';
import { OpenFilex } from './open_filex';

test('maps the number in the reply to a result, and fails if the reply is malformed', async () => {
  const { host, tolmoHost } = memoryHost();
  const opener = new OpenFilex(new HostPort(tolmoHost));
  serveFileOpener(host, Number);
  const results = await Promise.all(['0', '5', '-1', '-2', '-3', '-4'].map((path) => opener.open(path)));
  expect(results.map(({ type }) => type)).toEqual([
    'done',
    'done',
    'noAppToOpen',
    'fileNotFound',
    'permissionDenied',
    'error',
  ]);
  expect(host.sent[0]?.args).toEqual({ file_path: '0', type: null, uti: null });

  host.on('open_file', () => '{"message":"no type"}');
  expect(await opener.open('a.pdf')).toEqual({ type: 'done', message: 'no type' });
  host.on('open_file', () => ({ type: 0, message: 'no text' }));
  await expect(opener.open('a.pdf')).rejects.toThrow();
});
