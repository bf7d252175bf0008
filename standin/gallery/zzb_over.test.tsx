import { test, expect } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { constantsStyle } from '~/morvel_core/constants_theme';
import { Progress } from '~/morvel_core/progress/progress';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { lightConstants } from '~/vesk_fl/themes/palettes';
import { mount } from '~standin/driver/mount';

class P extends State {
  override initState() { super.initState(); Progress.showProgress(this); }
  build() { return <button type="button">Страница</button>; }
}
test('x', async () => {
  const root = mount(<div style={{ ...constantsStyle(lightConstants), height: '100%' }}><Navigator initial="a" routeFor={() => new Route(() => <P />)} /></div>);
  await new Promise((r) => setTimeout(r, 500));
  await page.screenshot({ path: '/work/main/dist/buttons_over.png' });
  const b = root.querySelector('[role=progressbar] svg')!.getBoundingClientRect();
  expect([b.width, b.x + b.width / 2, b.y + b.height / 2].map(Math.round)).toEqual([60, 195, 422]);
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement?.textContent).not.toBe('Страница');
});
