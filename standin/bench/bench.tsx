// The page on which `npm run bench` measures the framework, which is the bank's shell without the wallet.
// tools/bench.mjs simulates the host.
import { render } from 'preact';
import { Device } from '~/host/device';
import { HostPort, type HostWire } from '~/host/host_port';
import { appModules } from '~/ravel_app/app/app_module';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { TolmoApp } from '~/vesk_fl/tolmo_app';
import '~/tolmo/main.css';

declare global {
  interface Window {
    bench: { open(name: string): Promise<void>; close(): Promise<void> };
  }
}

const page = (name: 'SmallPage' | 'DatePage') => async () => {
  const Page = (await import('./pages'))[name];
  return () => <Page />;
};

// This is a function, because a top-level `await` would split the built script.
async function start(): Promise<void> {
  const port = new HostPort(window.tolmoHost as HostWire);
  const device = new Device(port);
  await device.open();
  appModules.push({
    moduleProviders: [],
    moduleEnvironment: Promise.resolve({}),
    moduleLocalized: {},
    moduleRouters: [
      { path: 'small', layout: 'simpleLayout', loader: page('SmallPage') },
      { path: 'date', layout: 'simpleLayout', loader: page('DatePage') },
    ],
  });
  render(<TolmoApp port={port} device={device} />, document.body);
}
start();

window.bench = {
  async open(name) {
    // The services are created some time after the page has loaded.
    while (!Injector.find(NavigatorKey)) await new Promise(requestAnimationFrame);
    const route = await Injector.get(NavigatorKey).currentState.openNamed(name);
    await route?.opened;
  },
  async close() {
    Injector.get(NavigatorKey).currentState.pop();
    await new Promise((resolve) => setTimeout(resolve));
  },
};
