// Themes of document pages and their blocks.
import type { CSSProperties } from 'preact';
import type { UiErrorsTheme } from '~/ravel_app/controls/ui_errors/ui_errors_theme';
import type { UiLabelTheme } from '~/ravel_app/controls/ui_label/ui_label_theme';
import { cssValue, data, defineTheme, px, type SettingsOf } from '~/ravel_app/themes/define_theme';

export const FormDocumentScaffoldTheme = defineTheme('FormDocumentScaffoldTheme', {
  columns: cssValue<number>(1),
  /** Space between blocks in the same row. */
  blockGap: px(20),
  /** Space above each row except the first, and above the buttons. */
  rowGap: px(25),
  /** Removes `rowGap` between the rows, but keeps it above the buttons. */
  withoutRowGap: data(false),
  /** Horizontal alignment of the blocks in their columns, and vertical alignment in their rows, such as "center". */
  rowMainAxisAlignment: cssValue('stretch'),
  rowCrossAxisAlignment: cssValue('start'),
  /** Space around the blocks, and around the buttons. */
  padding: cssValue('36px 10px 36px 24px'),
  backgroundColor: cssValue('var(--app-card-color)'),
  headerBackgroundColor: cssValue('transparent'),
  buttonsBackgroundColor: cssValue('transparent'),
  /** Draws the blocks and buttons on a card, which scrolls with the page. The settings below are for this card. */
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
  /** Further styles, such as a border, a background or rounded corners. */
  decoration: data<CSSProperties>(),
  /** Shown if there is no value, unless the setting "ovant.petition.view.null.placeholder" has another text. */
  placeholder: data(''),
});

export const InputTheme = defineTheme('InputTheme', {
  padding: cssValue('0 0 5px'),
  labelTheme: data<UiLabelTheme>({ fontWeight: 400, fontSize: 13 }),
  errorsTheme: data<UiErrorsTheme>(),
  /** Lets the label fill its row, so that the tooltip beside the label moves to the end of the row. */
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
