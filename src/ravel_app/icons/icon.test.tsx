import { expect, test } from 'vitest';
import { mount } from '~standin/driver/mount';
import { Icon } from './icon';
import { IconsResolver } from './icons_resolver';
import { registerIcons } from './registered_icons';

const drawing = (name: string) => mount(<Icon name={name} size={48} />).querySelector('use');

test.each(['digital_ruble', 'search'])('draws the built-in icon "%s"', async (name) => {
  const use = drawing(name);
  await expect.poll(() => use?.getBoundingClientRect().width).toBeGreaterThan(30);
});

test("an icon of the shell overrides a module's icon with the same name, and an unknown icon has no address", () => {
  registerIcons({ bell: 'module.svg#bell', coin: 'module.svg#coin' }, { coin: 'shell.svg#coin' });
  expect(['bell', 'coin'].map((name) => drawing(name)?.getAttribute('href'))).toEqual([
    'module.svg#bell',
    'shell.svg#coin',
  ]);
  expect(['coin', 'close', 'unknown', 'toString'].map((name) => !!IconsResolver.getIcon(name))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
