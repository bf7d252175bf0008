import { test } from 'vitest';
import { page } from 'vitest/browser';
import { constantsStyle } from '~/morvel_core/constants_theme';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { darkConstants, lightConstants } from '~/vesk_fl/themes/palettes';
import { shellThemes } from '~/vesk_fl/themes/shell_themes';
import { documentThemes } from '~/vesk_fl/themes/document_themes';
import css from '~/vesk_fl/tolmo_app.module.css';
import { mount } from '~standin/driver/mount';
import { documentPages, documents } from './documents';

const all = [...documentPages, { title: 'x', show: () => <div style="overflow:auto;padding:16px;background:var(--app-surface-color)">{documents.map(({ title, show }) => <section>{title}{show()}</section>)}</div> }];
for (const [mode, constants] of [['light', lightConstants], ['dark', darkConstants]] as const) {
  for (const [width, height, zoom] of [[390, 844, 1], [320, 640, 1], [320, 640, 1.5], [320, 640, 1.2]] as const) {
    for (const [i, { show }] of all.entries()) {
      test(`${mode} ${width} ${zoom} ${i}`, async () => {
        await page.viewport(width, height);
        document.documentElement.lang='ru';document.documentElement.style.setProperty('--keyboard', zoom === 1.2 ? '280px' : '0px');
        const root = mount(
          <div class={css.app} style={{ ...constantsStyle(constants), colorScheme: mode, background: i === 2 || i === 3 ? '#777' : undefined }}>
            <CascadeTheme themes={[...shellThemes, ...documentThemes]}><div style="height:100%;display:flex;flex-direction:column">{show()}</div></CascadeTheme>
          </div>,
        );
        if (zoom !== 1) {
          const sizes = [...root.querySelectorAll<HTMLElement>('*')].map((e) => [e, getComputedStyle(e).fontSize] as const);
          for (const [e, size] of sizes) e.style.fontSize = `${Number.parseFloat(size) * zoom}px`;
        }
        if (i === 4) root.querySelector('section:last-of-type')?.scrollIntoView();await new Promise((r) => setTimeout(r, 100));
        await page.screenshot({ path: `__screenshots__/documents/${mode}_${width}_${zoom}_${i}.png` });
      });
    }
  }
}
