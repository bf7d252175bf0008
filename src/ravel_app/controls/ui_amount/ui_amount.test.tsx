import { expect, test } from 'vitest';
import { registerIcons } from '~/ravel_app/icons/registered_icons';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { mount } from '~standin/driver/mount';
import { UiAmount } from './ui_amount';
import { UiAmountTheme } from './ui_amount_theme';

test.each([
  [1234567.891, undefined, '1 234 567,89'],
  [0, '', '0,00'],
  [1000, 'rub', '1 000,00 ₽'],
  [48.300000000000004, 'USD', '48,30 USD'],
  [-0.5, 'RUB', '-0,50 ₽'],
  [-123456.5, 'RUB', '-123 456,50 ₽'],
])('shows the amount %d in the currency "%s" as "%s"', (amount, currency, text) => {
  const root = mount(
    <CascadeTheme themes={[UiAmountTheme.with({ separator: ',' })]}>
      <UiAmount amount={amount} currency={currency} />
    </CascadeTheme>,
  );
  expect(root.textContent).toBe(text);
});

test('screen readers get the code of a currency that is shown as an icon', () => {
  registerIcons({ eur: '#eur' });
  const root = mount(<UiAmount amount={5} currency="EUR" />);
  expect(root.textContent).toBe('5.00 ');
  expect(root.querySelector('[aria-label="EUR"] use')?.getAttribute('href')).toBe('#eur');
});
