// Items that show what themes can change. Each element appears twice: with the bank's theme, and below with other
// settings.
import type { ComponentChildren } from 'preact';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { ThemeEntry } from '~/ravel_app/themes/define_theme';
import type { GalleryEntry } from './entry';

/** `copy` is "usual" for the element with the bank's theme, and "themed" for the other one. */
type Row = [title: string, show: (copy: string) => ComponentChildren, ...themes: ThemeEntry[]];

export const themed = (rows: readonly Row[]): GalleryEntry[] =>
  rows.map(([title, show, ...themes]) => ({
    title,
    show: () => (
      <div style={{ display: 'grid', gap: '24px' }}>
        <div>{show('usual')}</div>
        <div>
          <CascadeTheme themes={themes}>{show('themed')}</CascadeTheme>
        </div>
      </div>
    ),
  }));

export const accent = 'var(--app-primary-color)';
export const green = 'var(--app-success-color)';
export const tint = 'color-mix(in srgb, var(--app-primary-color) 12%, transparent)';
