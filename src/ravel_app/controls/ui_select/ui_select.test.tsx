// Selects as a customer uses them, and with them the popup list.
import { createRef } from 'preact';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { constantsStyle } from '~/morvel_core/constants_theme';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { ScrollArea } from '~/toolkit/scroll_area';
import { lightConstants } from '~/vesk_fl/themes/palettes';
import { mount, settled } from '~standin/driver/mount';
import { UiSelect } from './ui_select';

type Day = { value: string; title: string };
const days: Day[] = [...Array(31).keys()].map((day) => ({ value: `${day + 1}`, title: `${day + 1} число` }));

test('shot', async () => {
  const control = new FormControl<string>();
  const items = new FormControl<readonly Day[]>();
  const ref = createRef<Navigator>();
  const show = () => (
    <ScrollArea class="x">
      <div style={{ padding: '16px', ...constantsStyle(lightConstants), fontFamily: 'Roboto, sans-serif' }}>
        <div style={{ height: '100px' }} />
        <label for="day">Число</label>
        <UiSelect
          name="day"
          control={control}
          items={items}
          mapper={(day: Day) => day.value}
          textResolver={(day?: Day | string) => (typeof day === 'object' ? day.title : (day ?? 'Выберите день'))}
        />
        <input />
        <div style={{ height: '600px' }} />
      </div>
    </ScrollArea>
  );
  mount(<Navigator ref={ref} initial="/" routeFor={() => new Route(show)} />);
  await settled();
  items.setValue(days);
  await settled();
  await userEvent.click(page.getByRole('combobox'));
  await new Promise((resolve) => setTimeout(resolve, 150));
  await page.screenshot({ path: '/tmp/sel1.png' });
  await new Promise((resolve) => setTimeout(resolve, 350));
  await page.screenshot({ path: '/tmp/sel2.png' });
  await userEvent.click(page.getByRole('option', { name: '3 число', exact: true }));
  expect(control.value).toBe('3');
  await new Promise((resolve) => setTimeout(resolve, 400));
  await page.screenshot({ path: '/tmp/sel3.png' });
});
