// Which server gets which session. How sessions follow each other in the module: see vesk_fl/native/sessions.test.tsx.
import { expect, test } from 'vitest';
import { SessionService } from './session_service';

test('a server gets the id that was handed over for it, and no other', () => {
  const sessions = new SessionService();
  const [a, b] = ['https://a.example', 'https://b.example'];
  const handOver = (said: { id?: string; server?: string }) => {
    const isNew = sessions.handOver(said);
    const { login } = sessions.newest;
    return [isNew, login.server, login.cookiesFor(login.server).map(({ value }) => value)];
  };
  expect([
    // The host may name the session first.
    handOver({ id: 'JSESSIONID=1' }),
    handOver({ server: a }),
    handOver({ server: a, id: 'JSESSIONID=1' }),
    handOver({ server: b }),
    handOver({ id: 'JSESSIONID=1' }),
    handOver({ server: a }),
    handOver({ server: `${a}/` }),
    // The bank has moved, and its sessions with it.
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
