// Blocks with error texts: their height, and the theme settings that apply to them.
import { expect, test } from 'vitest';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { ThemeEntry } from '~/ravel_app/themes/define_theme';
import { mount } from '~standin/driver/mount';
import { UiErrors } from './ui_errors';
import { UiErrorsTheme } from './ui_errors_theme';

test("an error block uses its `theme` prop only for settings that the application's theme leaves unset", () => {
  const own = { hideEmpty: true, showAll: true, color: 'rgb(0, 0, 1)' };
  const look = (themes: readonly ThemeEntry[], errors: string[]) => {
    const root = mount(
      <CascadeTheme themes={themes}>
        <UiErrors errors={errors} theme={own} />
      </CascadeTheme>,
    );
    root.style.font = '14px sans-serif';
    const block = root.firstElementChild as HTMLElement;
    return [block.offsetHeight, getComputedStyle(block).color];
  };
  const themes = [UiErrorsTheme.with({ color: 'rgb(0, 0, 2)' })];
  const errors = ['Введите сумму', 'Введите получателя', 'Введите назначение'];
  expect([look([], []), look([], errors)]).toEqual([
    [16, 'rgb(0, 0, 0)'],
    [16, 'rgb(0, 0, 0)'],
  ]);
  expect([look(themes, []), look(themes, errors)]).toEqual([
    [0, 'rgb(0, 0, 2)'],
    [48, 'rgb(0, 0, 2)'],
  ]);
});
