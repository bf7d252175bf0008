// Runs the whole module in a test's page, with the stand-ins around it, and acts on it like the host and the customer.
import { expect, onTestFinished } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { HostPort } from '~/host/host_port';
import { Platform } from '~/host/platform';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { walletChannel } from '~/vesk_fl/native/tolmo_native_service';
import { TolmoApp } from '~/vesk_fl/tolmo_app';
import { Bank } from '../bank/bank';
import { personId } from '../bank/seed';
import { serveHttp } from '../host/http_channel';
import { memoryHost } from '../host/memory_host';
import { serveSecureStorage } from '../host/storage_channel';
import { mount } from './mount';

type Options = { bank?: Bank; customerId?: number; preferences?: Iterable<readonly [string, unknown]> };

export async function startModule({ bank = new Bank(), customerId = personId, preferences }: Options = {}) {
  const { host, tolmoHost } = memoryHost({ preferences });
  serveHttp(host, bank.send);
  serveSecureStorage(host, new Map());
  const port = new HostPort(tolmoHost, [walletChannel]);
  const platform = new Platform(port);
  await platform.open();
  const root = mount(<TolmoApp port={port} platform={platform} />);
  onTestFinished(() => {
    Injector.rootProviders.clear();
    tolmoHost.close();
  });

  const session = { sessionId: bank.login(customerId), endpoint: 'https://bank.example' };
  const call = (methodName: string, args = {}) =>
    host.call(walletChannel, methodName, { methodName, ...session, ...args });
  await call('changeEndpoint', { baseUrl: session.endpoint });

  return {
    bank,
    host,
    root,
    call,
    open: (navigateUrl: string, args?: object) => call('navigateTo', { navigateUrl, args }),
    /** The phone's back button; tells whether the module took it. */
    back: async () => (await host.call('system', 'back')) as { handled: boolean },
    tap: (name: string | RegExp) => userEvent.click(page.getByRole('button', { name })),
    /** Names of the open routes, from the first on. */
    routes: () => Injector.get(NavigatorKey).currentState.routes.map((route) => route.settings.name),
    sees: (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible(),
    /** What the module asked of the host, by method. */
    told: (method: string) => host.sent.filter((sent) => sent.method === method),
  };
}
