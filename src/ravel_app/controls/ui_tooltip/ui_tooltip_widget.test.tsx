import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Navigator } from '~/toolkit/navigator';
import { Route } from '~/toolkit/route';
import { mount } from '~standin/driver/mount';
import { UiTooltipWidget } from './ui_tooltip_widget';

test('a tap on the icon opens a sheet with the explanation, which closes after a tap on its button or outside', async () => {
  const hint = <UiTooltipWidget title="УИН" text="Введите УИН из квитанции" />;
  mount(<Navigator initial="/" routeFor={() => new Route(() => hint)} />);
  const icon = page.getByRole('button', { name: 'УИН' });
  const sheet = page.getByRole('dialog', { name: 'УИН' });
  for (const leave of [
    () => userEvent.click(sheet.getByRole('button')),
    () => userEvent.click(sheet, { position: { x: 200, y: 100 } }),
  ]) {
    await userEvent.click(icon);
    await expect.element(sheet).toHaveTextContent('УИНВведите УИН из квитанции');
    await leave();
    await expect.element(sheet).not.toBeInTheDocument();
  }
});
