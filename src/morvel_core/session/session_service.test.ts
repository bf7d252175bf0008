// Which session id is sent to which server. How the module changes from one session to the next is tested in
// vesk_fl/native/sessions.test.tsx.
import { expect, test } from 'vitest';
import { SessionService } from './session_service';

test('uses a session id only while the host names the server that the id belongs to', () => {
  const sessions = new SessionService();
  const [a, b] = ['https://a.example', 'https://b.example'];
  const handOver = (data: { id?: string; server?: string }) => {
    const isNew = sessions.handOver(data);
    const { login } = sessions.newest;
    return [isNew, login.server, login.cookiesFor(login.server).map(({ value }) => value)];
  };
  expect([
    // The host may hand over the session id before it names the server.
    handOver({ id: 'JSESSIONID=1' }),
    handOver({ server: a }),
    handOver({ server: a, id: 'JSESSIONID=1' }),
    handOver({ server: b }),
    handOver({ id: 'JSESSIONID=1' }),
    handOver({ server: a }),
    handOver({ server: `${a}/` }),
    // The bank's server has moved to another address, and its sessions are still valid there.
    handOver({ server: b, id: 'JSESSIONID=1' }),
    handOver({ server: a }),
    handOver({ server: b, id: 'JSESSIONID=2' }),
    handOver({}),
  ]).toEqual([
    [true, '', ['1']],
    [true, a, ['1']],
    [false, a, ['1']],
    [true, b, []],
    [false, b, []],
    [true, a, ['1']],
    [true, `${a}/`, ['1']],
    [true, b, ['1']],
    [true, a, []],
    [true, b, ['2']],
    [false, b, ['2']],
  ]);
});
