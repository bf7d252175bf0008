// A theme's constants apply to the elements inside it, both in style sheets and in code.
import { expect, test } from 'vitest';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import { mount } from '~standin/driver/mount';
import { ConstantsTheme } from './constants_theme';

class Text extends State<{ variant?: string }> {
  build() {
    const { primaryColor, textColor } = CascadeTheme.of(this, ConstantsTheme);
    return (
      <p style="color: var(--app-primary-color); background: var(--app-text-color)">{`${primaryColor} ${textColor}`}</p>
    );
  }
}

test('a nested theme overrides the constants that it names and inherits all others', () => {
  const own = [
    ConstantsTheme.with({ primaryColor: 'rgb(0, 0, 2)' }),
    ConstantsTheme.with({ key: 'pay', primaryColor: 'gold' }),
  ];
  const root = mount(
    <CascadeTheme themes={[ConstantsTheme.with({ primaryColor: 'rgb(0, 0, 1)', textColor: 'rgb(1, 1, 1)' })]}>
      <Text />
      <CascadeTheme themes={own}>
        <Text />
        <Text variant="pay" />
      </CascadeTheme>
    </CascadeTheme>,
  );
  const seen = [...root.querySelectorAll('p')].map((text) => {
    const { color, backgroundColor } = getComputedStyle(text);
    return [text.textContent, `${color} ${backgroundColor}`];
  });
  expect(seen).toEqual([
    ['rgb(0, 0, 1) rgb(1, 1, 1)', 'rgb(0, 0, 1) rgb(1, 1, 1)'],
    ['rgb(0, 0, 2) rgb(1, 1, 1)', 'rgb(0, 0, 2) rgb(1, 1, 1)'],
    ['gold rgb(1, 1, 1)', 'rgb(0, 0, 2) rgb(1, 1, 1)'],
  ]);
});
