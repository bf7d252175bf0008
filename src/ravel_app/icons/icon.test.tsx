import { expect, test } from 'vitest';
import { mount } from '~standin/driver/mount';
import { Icon } from './icon';

test('an icon is drawn from the sprite', async () => {
  const root = mount(<Icon name="digital_ruble" size={48} />);
  const drawing = root.querySelector('use');
  await expect.poll(() => drawing?.getBoundingClientRect().width).toBeGreaterThan(30);
});
