// How the code is read from an SMS. A page that closes must not stop the next page's wait for an SMS.
import { expect, test } from 'vitest';
import { HostPort } from '~/host/host_port';
import { memoryHost } from '~standin/host/memory_host';
import { serveSms } from '~standin/host/sms_channel';
import { OtpHandler } from './otp_handler';

function start() {
  const { host, tolmoHost } = memoryHost();
  const port = new HostPort(tolmoHost);
  const handler = new OtpHandler(port);
  const codes: string[] = [];
  host.on('echo', () => null);
  return {
    codes,
    deliver: serveSms(host),
    listen: () => handler.receiveOTP().subscribe((code) => codes.push(code)),
    /** Resolves when everything that was sent before has arrived. */
    settled: () => port.call('echo', 'echo'),
    sent: () => host.sent.filter(({ channel }) => channel === 'otp_pellmore').map(({ method }) => method),
  };
}

test.each([
  ['Код 0123 для входа', ['0123']],
  ['12345678', ['123456']],
  ['Код 12, счёт 345', []],
])('the SMS "%s" contains the codes %j', async (text, expected) => {
  const { codes, deliver, listen, settled } = start();
  const subscription = listen();
  await settled();
  deliver(text);
  deliver('Второе SMS: 999999');
  await settled();
  expect(codes).toEqual(expected);
  expect(subscription.closed).toBe(false);
});

test('unsubscribing from an earlier wait for an SMS does not stop the current one', async () => {
  const { codes, deliver, listen, settled, sent } = start();
  const first = listen();
  const second = listen();
  first.unsubscribe();
  await settled();
  deliver('Код 1234');
  await settled();
  second.unsubscribe();
  await settled();
  expect(codes).toEqual(['1234']);
  expect(sent()).toEqual(['receive', 'receive', 'stop']);
});
