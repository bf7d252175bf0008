// The page on which `npm run bench` measures the framework: the shell without the wallet, with a host in memory.
import { render } from 'preact';
import { HostPort } from '~/host/host_port';
import { Platform } from '~/host/platform';
import { appModules } from '~/ravel_app/app/app_module';
import { Injector } from '~/ravel_app/injector/injector';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { TolmoApp } from '~/vesk_fl/tolmo_app';
import '~/tolmo/main.css';
import { memoryHost } from '../host/memory_host';
import { addSampleModule } from '../sample/sample_module';

declare global {
  interface Window {
    bench: { open(name: string): Promise<void>; close(): Promise<void> };
  }
}

// No `await` outside a function: it would split the built script.
async function start(): Promise<void> {
  const { tolmoHost } = memoryHost();
  const port = new HostPort(tolmoHost);
  const platform = new Platform(port);
  await platform.open();
  addSampleModule();
  appModules.push({
    moduleProviders: [],
    moduleEnvironment: Promise.resolve({}),
    moduleLocalized: {},
    moduleRouters: [{ path: 'date', loader: async () => (await import('./date_page')).DatePage }],
  });
  render(<TolmoApp port={port} platform={platform} />, document.body);
}
start();

window.bench = {
  async open(name) {
    const navigator = Injector.get(NavigatorKey).currentState;
    const route = await navigator.routeFor(name);
    navigator.push(route);
    await route.arrival;
  },
  async close() {
    Injector.get(NavigatorKey).currentState.pop();
    await new Promise((resolve) => setTimeout(resolve));
  },
};
