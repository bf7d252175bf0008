import { createRef } from 'preact';
import { expect, test } from 'vitest';
import { dictionary } from '~/toolkit/dictionary';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { mount, settled } from '~standin/driver/mount';
import { RouterInfo } from './router_info';

class Page extends RouterInfo(State) {
  build = () => null;
}

test('a dialog also gets the arguments of the page below it, but other pages get only their own', async () => {
  const navigator = createRef<Navigator>();
  mount(<Navigator ref={navigator} initial="" routeFor={() => new Route(() => <Page />)} />);
  await settled();
  const open = async (args: object) => {
    const page = createRef<Page>();
    navigator.current?.push(new Route(() => <Page ref={page} />, { arguments: dictionary({ ...args }) }));
    await settled();
    return { ...page.current?.params };
  };
  expect(await open({ isModal: true })).toEqual({ isModal: true });
  expect(await open({ id: '1', type: 'card' })).toEqual({ id: '1', type: 'card' });
  expect(await open({ id: '2', isModal: true })).toEqual({ id: '2', type: 'card', isModal: true });
  expect(await open({ id: '3' })).toEqual({ id: '3' });
});
