import { createRef } from 'preact';
import { expect, test } from 'vitest';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { mount, settled } from '~standin/driver/mount';
import { Progress } from './progress';

class Page extends State {
  build() {
    return 'a page';
  }
}

/** A navigator with two pages; "overlay" stands for the progress overlay in the names of its routes. */
async function start() {
  const ref = createRef<Navigator>();
  mount(<Navigator ref={ref} initial="home" routeFor={({ name }) => new Route(() => <Page />, { name })} />);
  await settled();
  const navigator = ref.current as Navigator;
  const open = async (name: string) => {
    const page = createRef<Page>();
    const route = new Route(() => <Page ref={page} />, { name });
    navigator.push(route);
    await settled();
    return { route, context: page.current as Page };
  };
  const routes = () =>
    navigator.routes.map(({ settings }) => (settings.arguments.isProgressDialog ? 'overlay' : settings.name));
  return { navigator, open, routes, page: await open('page') };
}

test('there is one overlay, and hiding takes away just that', async () => {
  const { open, routes, page } = await start();
  Progress.hideProgress(page.context);
  expect(routes()).toEqual(['home', 'page']);
  Progress.showProgress(page.context);
  Progress.showProgress(page.context);
  expect(routes()).toEqual(['home', 'page', 'overlay']);
  // The host opens a page over it.
  await open('other');
  Progress.hideProgress(page.context);
  Progress.hideProgress(page.context);
  expect(routes()).toEqual(['home', 'page', 'other']);
});

test('back closes the overlay and the page beneath, and the next page can raise it again', async () => {
  const { navigator, open, routes, page } = await start();
  Progress.showProgress(page.context);
  expect(await navigator.maybePop()).toBe(true);
  expect(routes()).toEqual(['home']);
  await expect.poll(() => page.context.mounted).toBe(false);
  const next = await open('next');
  Progress.showProgress(next.context);
  // The late answer of the page that has gone.
  Progress.hideProgress(page.context);
  expect(routes()).toEqual(['home', 'next', 'overlay']);
  Progress.hideProgress(next.context);
  expect(routes()).toEqual(['home', 'next']);
});

test('the overlay goes with its page, whichever way that goes', async () => {
  const { navigator, open, routes, page } = await start();
  Progress.showProgress(page.context);
  page.route.close();
  await settled();
  expect(routes()).toEqual(['home']);
  const second = await open('second');
  Progress.showProgress(second.context);
  navigator.pushNamedAndRemoveUntil('summary', () => false);
  await settled();
  const third = await open('third');
  Progress.showProgress(third.context);
  expect(routes()).toEqual(['summary', 'third', 'overlay']);
  Progress.hideProgress(third.context);
});
