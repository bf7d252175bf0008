import { test } from 'vitest';
import { page } from 'vitest/browser';
import { constantsStyle } from '~/morvel_core/constants_theme';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { buttonThemes } from '~/vesk_fl/themes/button_themes';
import { darkConstants, lightConstants } from '~/vesk_fl/themes/palettes';
import { mount } from '~standin/driver/mount';
import { buttons } from './buttons';

test.each([
  ['light', lightConstants],
  ['dark', darkConstants],
] as const)('%s', async (mode, constants) => {
  const root = mount(
    <CascadeTheme themes={buttonThemes}>
      <div
        id="all"
        style={{
          ...constantsStyle(constants),
          background: 'var(--app-card-color)',
          color: 'var(--app-text-color)',
          font: '16px Roboto, sans-serif',
          padding: '16px',
          display: 'grid',
          gap: '24px',
          gridTemplateColumns: 'minmax(0,1fr)',
        }}
      >
        {buttons.map((b) => (
          <section style={{ display: 'grid', gap: '16px', gridTemplateColumns: 'minmax(0,1fr)' }}>
            <small>{b.title}</small>
            {b.show()}
          </section>
        ))}
      </div>
    </CascadeTheme>,
  );
  root.style.overflow = 'auto';
  await new Promise((r) => setTimeout(r, 700));
  for (const part of [0, 1, 2]) {
    root.scrollTop = part * 800;
    await page.screenshot({ path: `/work/main/dist/buttons_${mode}_${part}.png` });
  }
});
