// What themes can change in forms, document pages, dialogs and sheets.
import { ProgressTheme, StandardProgress } from '~/morvel_core/progress/standard_progress';
import { InputBlock, Title, ViewBlock, WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import {
  FormDocumentScaffoldTheme,
  HeaderTheme,
  InputTheme,
  TitleTheme,
  ViewTheme,
  WidgetBlockTheme,
} from '~/morvel_widgets/doc_scaffold/doc_scaffold_themes';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Header } from '~/morvel_widgets/doc_scaffold/header';
import { DialogLayoutTheme } from '~/morvel_widgets/layout/dialog_layout_theme';
import { LayoutBottomSheet } from '~/morvel_widgets/layout/layout_bottom_sheet';
import { LayoutBottomSheetTheme } from '~/morvel_widgets/layout/layout_bottom_sheet_theme';
import { SimpleDialog } from '~/morvel_widgets/layout/simple_dialog';
import { ShadowTop } from '~/morvel_widgets/list_parts/shadow_top';
import { ShadowTopTheme } from '~/morvel_widgets/list_parts/shadow_top_theme';
import { SwitchIconStream } from '~/morvel_widgets/status_icons/switch_icon_stream';
import { SwitchIconStreamTheme } from '~/morvel_widgets/status_icons/switch_icon_stream_theme';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiInput } from '~/ravel_app/controls/ui_input/ui_input';
import { FormControl } from '~/ravel_app/forms/form_control';
import { FormScaffold, Paragraph } from '~/ravel_app/forms/form_scaffold';
import { FormScaffoldTheme, ParagraphTheme } from '~/ravel_app/forms/form_scaffold_theme';
import { screen } from './documents';
import { accent, green, themed, tint } from './themed';

const button = <UiButton onPressed={() => {}}>Продолжить</UiButton>;

export const documentLooks = themed([
  [
    'Простая форма',
    () => (
      <FormScaffold>
        <Paragraph>Комиссия не взимается</Paragraph>
        {button}
      </FormScaffold>
    ),
    FormScaffoldTheme.with({
      padding: '24px',
      spacing: 8,
      width: 240,
      crossAxisAlignment: 'center',
      decoration: { background: tint, borderRadius: '16px' },
    }),
    ParagraphTheme.with({ padding: '16px', fontWeight: '400' }),
  ],
  [
    'Документ',
    () => (
      <FormDocumentScaffold header={<Header stateCode="PROCESSED" />} buttons={button}>
        <Title>Сведения о платеже</Title>
        <ViewBlock label="Сумма" type="amount" value="1500" currency="RUB" />
        <ViewBlock label="Назначение" />
        <InputBlock label="УИН">
          <UiInput control={new FormControl('0')} />
        </InputBlock>
        <WidgetBlock>Любой элемент</WidgetBlock>
      </FormDocumentScaffold>
    ),
    FormDocumentScaffoldTheme.with({
      columns: 2,
      blockGap: 8,
      rowGap: 12,
      padding: '12px',
      isPanel: true,
      borderRadius: 16,
      outerPadding: '12px',
      boxShadow: '0 2px 12px rgb(0 0 0 / 30%)',
      headerBackgroundColor: tint,
    }),
    HeaderTheme.with({ padding: '12px', stateTextAlign: 'start', stateFontWeight: 700 }),
    TitleTheme.with({ color: accent, fontSize: 16, fontWeight: 700 }),
    ViewTheme.with({
      padding: '0',
      labelGap: 0,
      labelColor: accent,
      labelSize: 14,
      labelWeight: 700,
      valueColor: green,
      valueSize: 14,
      valueWeight: 700,
      placeholder: 'Не указано',
      decoration: { borderRadius: '8px', background: tint },
    }),
    InputTheme.with({ padding: '0', labelTheme: { color: accent, fontSize: 14, fontWeight: 700 } }),
    WidgetBlockTheme.with({ padding: '12px' }),
  ],
  [
    'Диалог',
    () => screen(<SimpleDialog title="Оставить заявку?">{button}</SimpleDialog>, '240px'),
    DialogLayoutTheme.with({ margin: '32px', borderRadius: 32, titleAlignment: 'center', titleWeight: 400 }),
  ],
  [
    'Лист снизу',
    () =>
      screen(
        <div style={{ marginTop: 'auto' }}>
          <LayoutBottomSheet titleContainer="Выберите банк">{button}</LayoutBottomSheet>
        </div>,
        '320px',
      ),
    LayoutBottomSheetTheme.with({ withCloseButton: true, titlePadding: '0 32px', titleHeight: 64 }),
  ],
  [
    'Край списка, значок-переключатель и ожидание',
    () => (
      <>
        <ShadowTop />
        <SwitchIconStream control={new FormControl(false)} iconOn="eye_visible" iconOff="eye_hidden" label="Показать" />
        <StandardProgress />
      </>
    ),
    ShadowTopTheme.with({ borderRadius: 32, blurRadius: 32 }),
    SwitchIconStreamTheme.with({ color: accent, focusColor: green }),
    ProgressTheme.with({ width: 32, height: 32, durationMs: 3000 }),
  ],
]);
