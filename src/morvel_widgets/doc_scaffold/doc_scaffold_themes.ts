// The looks of document pages and their blocks.
import type { CSSProperties } from 'preact';
import type { UiErrorsTheme } from '~/ravel_app/controls/ui_errors/ui_errors_theme';
import type { UiLabelTheme } from '~/ravel_app/controls/ui_label/ui_label_theme';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const FormDocumentScaffoldTheme = defineTheme('FormDocumentScaffoldTheme', {
  columns: cssValue<number>(1),
  /** Between the blocks of a row. */
  blockGap: px(20),
  /** Above each row but the first, and above the buttons. */
  rowGap: px(25),
  /** Only the buttons keep the gap. */
  withoutRowGap: data(false),
  /** Within the blocks' columns, across and down: "center". */
  rowMainAxisAlignment: cssValue('stretch'),
  rowCrossAxisAlignment: cssValue('start'),
  /** Around the blocks, and around the buttons. */
  padding: cssValue('36px 10px 36px 24px'),
  backgroundColor: cssValue('var(--app-card-color)'),
  headerBackgroundColor: cssValue('transparent'),
  buttonsBackgroundColor: cssValue('transparent'),
  /** Draws blocks and buttons on one card, which scrolls with the page. The rest is the card's. */
  isPanel: data(false),
  outerPadding: cssValue('0'),
  mobilePadding: cssValue(),
  borderRadius: px(6),
  boxShadow: cssValue('none'),
});
export type FormDocumentScaffoldTheme = SettingsOf<typeof FormDocumentScaffoldTheme>;

export const ViewTheme = defineTheme('ViewTheme', {
  padding: cssValue('0 0 5px'),
  labelGap: px(10),
  labelColor: cssValue('inherit'),
  labelSize: px(13),
  labelWeight: cssValue(400),
  valueColor: cssValue('inherit'),
  valueSize: px(15),
  valueWeight: cssValue(500),
  /** A line, a ground, rounded corners. */
  decoration: data<CSSProperties>(),
  /** Stands in place of an absent value. */
  placeholder: data(''),
});

export const InputTheme = defineTheme('InputTheme', {
  padding: cssValue('0 0 5px'),
  labelTheme: data<UiLabelTheme>({ fontWeight: 400, fontSize: 13 }),
  errorsTheme: data<UiErrorsTheme>(),
  /** The label takes the free room, so what stands beside it is at the end of the row. */
  expandLabel: data(false),
});
export type InputTheme = SettingsOf<typeof InputTheme>;

export const WidgetBlockTheme = defineTheme('WidgetBlockTheme', { padding: cssValue('0') });

export const HeaderTheme = defineTheme('HeaderTheme', {
  padding: cssValue('0 0 24px'),
  stateTextAlign: cssValue('center'),
  stateFontWeight: cssValue<number>(500),
});

export const TitleTheme = defineTheme('TitleTheme', {
  color: cssValue('var(--app-text-color)'),
  fontSize: px(16),
  fontWeight: cssValue(700),
});
