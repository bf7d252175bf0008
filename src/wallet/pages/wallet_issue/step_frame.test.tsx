import { expect, test } from 'vitest';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { mount } from '~standin/driver/mount';
import { CbrPmAgreementTheme } from './agreement_theme';
import { StepFrame } from './step_frame';

const atBottom = 'below the scrollable part';
const afterText = 'right below the text';

test.each([
  ['card', { useSubstrate: false }, atBottom],
  ['card', {}, afterText],
  ['result', {}, afterText],
  ['list', { stretchContent: true }, atBottom],
  ['list', { useSubstrate: false }, afterText],
  ['document', {}, atBottom],
] as const)('in the frame "%s" with the theme %o, the button is %s', (frame, theme, place) => {
  const root = mount(
    <CascadeTheme themes={[CbrPmAgreementTheme.with(theme)]}>
      <StepFrame frame={frame} button={<button type="button">Далее</button>}>
        <p>Текст</p>
      </StepFrame>
    </CascadeTheme>,
  );
  const box = (name: string) => (root.querySelector(name) as Element).getBoundingClientRect();
  expect(box('button').top - box('p').bottom > 100 ? atBottom : afterText).toBe(place);
});
