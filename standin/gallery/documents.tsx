// Document pages, dialogs and sheets, and their contents.
import type { ComponentChildren } from 'preact';
import { CollapsedBlock, InputBlock, Title, ViewBlock, WidgetBlock } from '~/morvel_widgets/doc_scaffold/blocks';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { Header } from '~/morvel_widgets/doc_scaffold/header';
import { DialogLayout } from '~/morvel_widgets/layout/dialog_layout';
import { LayoutBottomSheet } from '~/morvel_widgets/layout/layout_bottom_sheet';
import { simpleLayout } from '~/morvel_widgets/layout/page_layout';
import { SimpleDialog } from '~/morvel_widgets/layout/simple_dialog';
import { NotFoundInfo } from '~/morvel_widgets/list_parts/not_found_info';
import { ShadowSide } from '~/morvel_widgets/list_parts/shadow_side';
import { ShadowTop } from '~/morvel_widgets/list_parts/shadow_top';
import { SwitchIconStream } from '~/morvel_widgets/status_icons/switch_icon_stream';
import { TimerWidget } from '~/morvel_widgets/timer_widget/timer_widget';
import { CollapseTitle } from '~/ravel_app/controls/collapse/collapse_title';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiButtons } from '~/ravel_app/controls/ui_button/ui_buttons';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { UiInput } from '~/ravel_app/controls/ui_input/ui_input';
import { UiPinInput } from '~/ravel_app/controls/ui_pin_input/ui_pin_input';
import { FormControl } from '~/ravel_app/forms/form_control';
import { HtmlText } from '~/ravel_app/html/html_text';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { State } from '~/toolkit/state';
import type { GalleryEntry } from './entry';

/** Sets the title of the page, dialog or sheet around it. */
class Titled extends State<{ title: string; children: ComponentChildren }> {
  override initState(): void {
    super.initState();
    RouterLayout.of(this)?.setTitle(this.props.title);
  }

  build(): ComponentChildren {
    return this.props.children;
  }
}

/** Shows content that normally fills the screen. */
export const screen = (content: ComponentChildren, height = '640px') => (
  <div style={{ display: 'flex', flexDirection: 'column', height, background: 'rgb(0 0 0 / 54%)' }}>
    <RouterLayout data={{}}>{content}</RouterLayout>
  </div>
);
const page = (title: string, content: ComponentChildren) =>
  screen(simpleLayout(<Titled title={title}>{content}</Titled>));

const buttons = (
  <>
    <UiButton onPressed={() => {}}>Подтвердить</UiButton>
    <UiButton variant="light" onPressed={() => {}}>
      Отмена
    </UiButton>
  </>
);
const input = (name: string, label: string, value?: string) => (
  <InputBlock label={label}>
    <UiInput name={name} control={new FormControl(value)} placeholder="Не указано" />
  </InputBlock>
);
const payer = new FormControl(true);

export const documents: GalleryEntry[] = [
  {
    title: 'Просмотр документа',
    show: () =>
      page(
        'Перевод физическому лицу по идентификатору счета',
        <FormDocumentScaffold buttons={buttons}>
          <Title>Сведения о платеже</Title>
          <ViewBlock label="Идентификатор счета" value="1.23.45678.901.234.a1b2c3d4-e5f6-7890-abcd-ef1234567890" />
          <ViewBlock label="Сумма" type="amount" value="1234567.5" currency="RUB" />
          <ViewBlock label="Комиссия" type="amount" currency="RUB" />
          <ViewBlock label="Назначение платежа" value="Перевод за аренду квартиры в июле и коммунальные услуги" />
          <ViewBlock label="Получатель" />
          <ViewBlock label="Уникальный идентификатор операции" value="a1b2c3d4e5f67890abcdef1234567890" />
        </FormDocumentScaffold>,
      ),
  },
  {
    title: 'Документ с состоянием, на карточке',
    show: () => (
      <div style={{ background: 'var(--app-surface-color)' }}>
        <FormDocumentScaffold
          header={<Header stateCode="PROCESSED" />}
          buttons={buttons}
          theme={{ isPanel: true, outerPadding: '0 16px 16px', boxShadow: '0 2px 4px rgb(0 0 0 / 5%)' }}
        >
          <ViewBlock label="Сумма" type="amount" value="1500" currency="RUB" />
          <ViewBlock label="Назначение платежа" value="Аренда" />
        </FormDocumentScaffold>
      </div>
    ),
  },
  {
    title: 'Заполнение документа',
    show: () =>
      page(
        'Платеж в бюджет',
        <FormDocumentScaffold buttons={<UiButton onPressed={() => {}}>Продолжить</UiButton>}>
          <CollapsedBlock
            header={
              <CollapseTitle
                expanded={payer}
                locale={{ collapse: 'Сведения о плательщике', expanded: 'Сведения о плательщике' }}
              />
            }
            control={payer}
          >
            {input('payerInn', 'ИНН плательщика', '7707083893')}
            {input('payerKpp', 'КПП плательщика')}
          </CollapsedBlock>
          <Title>Сведения о переводе</Title>
          {input('amount', 'Сумма', '5000')}
          {input('uin', 'УИН')}
          <WidgetBlock>Любой элемент, без отступа сверху</WidgetBlock>
        </FormDocumentScaffold>,
      ),
  },
  {
    title: 'Диалог',
    show: () =>
      screen(
        <DialogLayout title="Подтверждение">
          <p>На указанный вами номер +7 (912) 345-67-89 было выслано SMS-сообщение с кодом</p>
          <UiPinInput length={6} control={new FormControl('123')} />
          <UiErrors />
          <TimerWidget
            workingText="Время действия кода:"
            finishedText="Отправить повторно"
            lifeTime={5}
            onResend={() => true}
          />
          <UiButtons>{buttons}</UiButtons>
        </DialogLayout>,
      ),
  },
  {
    title: 'Простой диалог',
    show: () =>
      screen(
        <SimpleDialog title="Оставить заявку?">
          <p>Номер будет удалён из списка доверенных</p>
          <UiButtons>{buttons}</UiButtons>
        </SimpleDialog>,
      ),
  },
  {
    title: 'Лист снизу',
    show: () =>
      screen(
        <div style={{ marginTop: 'auto' }}>
          <LayoutBottomSheet variant="walletBottomSheet">
            <Titled title="Внимание!">
              <p>Перевод цифровых рублей будет выполнен в течение ближайшего часа</p>
              <UiButtons>{buttons}</UiButtons>
            </Titled>
          </LayoutBottomSheet>
        </div>,
      ),
  },
  {
    title: 'Лист снизу с длинным списком и кнопкой',
    show: () =>
      screen(
        <div style={{ marginTop: 'auto' }}>
          <LayoutBottomSheet
            heightPercent={50}
            titleContainer="Выберите банк"
            theme={{ withCloseButton: true, titlePadding: '0 16px' }}
          >
            {Array.from({ length: 30 }, (_, index) => (
              <p key={index}>Банк {index + 1}</p>
            ))}
          </LayoutBottomSheet>
        </div>,
      ),
  },
  {
    title: 'Текст с разметкой',
    show: () => (
      <HtmlText
        text={
          '<p class="big"><b>Счет цифрового рубля уже открыт</b></p><p><b>Бесплатно.</b> Вы можете переводить друг ' +
          'другу рубли через {bank}.</p><ol><li>Войти;</li><li>Согласиться.</li></ol><p><a href="/">Подробнее</a></p>'
        }
        args={{ bank: 'ПАО «ВЕСК» <b>' }}
        onLink={() => {}}
      />
    ),
  },
  { title: 'Ничего не найдено', show: () => <NotFoundInfo loading={false} /> },
  { title: 'Список загружается', show: () => <NotFoundInfo loading /> },
  {
    title: 'Края списка',
    show: () => (
      <>
        <ShadowSide />
        <ShadowSide direction="bottom" />
        <ShadowSide withoutShadow />
        <ShadowTop />
      </>
    ),
  },
  {
    title: 'Значок-переключатель',
    show: () => (
      <SwitchIconStream control={new FormControl(false)} iconOn="eye_visible" iconOff="eye_hidden" label="Показать" />
    ),
  },
];
