import { expect, test } from 'vitest';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { mount } from '~standin/driver/mount';
import { CbrPmAgreementTheme } from './agreement_theme';
import { StepFrame } from './step_frame';

const below = 'below what scrolls';
const behind = 'behind the text';

test.each([
  ['card', { useSubstrate: false }, below],
  ['card', {}, behind],
  ['result', {}, behind],
  ['list', { stretchContent: true }, below],
  ['list', { useSubstrate: false }, behind],
  ['document', {}, below],
] as const)('places the button of the frame "%s" correctly with the theme %o', (frame, theme, place) => {
  const root = mount(
    <CascadeTheme themes={[CbrPmAgreementTheme.with(theme)]}>
      <StepFrame frame={frame} button={<button type="button">Далее</button>}>
        <p>Текст</p>
      </StepFrame>
    </CascadeTheme>,
  );
  const box = (name: string) => (root.querySelector(name) as Element).getBoundingClientRect();
  expect(box('button').top - box('p').bottom > 100 ? below : behind).toBe(place);
});
