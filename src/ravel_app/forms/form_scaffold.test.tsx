import { expect, test } from 'vitest';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { mount } from '~standin/driver/mount';
import { FormScaffold, Paragraph, SpaceBetween } from './form_scaffold';
import { FormScaffoldTheme } from './form_scaffold_theme';

const rows = (root: HTMLElement) =>
  [...root.querySelectorAll('p')].map((element) => {
    const { left, top, width } = element.getBoundingClientRect();
    return [left, top, width];
  });
const line = { height: '20px' };

test('elements stand in the distances of the theme, and a gap of its own takes the place of the form’s', () => {
  const form = (
    <FormScaffold>
      <SpaceBetween size={5} />
      <p style={line} />
      {null}
      <p style={line} />
      <SpaceBetween size={7} />
      <SpaceBetween size={1} />
      <Paragraph>text</Paragraph>
      <SpaceBetween size={Number.POSITIVE_INFINITY} />
      <p style={line} />
    </FormScaffold>
  );
  expect(rows(mount(form))).toEqual([
    [10, 5, 370],
    [10, 55, 370],
    [10, 83, 370],
    [10, 824, 370],
  ]);
  const themes = [FormScaffoldTheme.with({ padding: '10px', elementPadding: '0 2px', spacing: 6, width: 300 })];
  expect(rows(mount(<CascadeTheme themes={themes}>{form}</CascadeTheme>)).slice(0, 2)).toEqual([
    [12, 15, 276],
    [12, 41, 276],
  ]);
});
