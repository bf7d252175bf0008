// Buttons, toggles, tabs, amounts, collapsible blocks, cards, lists and spinners.
import { StandardProgress } from '~/morvel_core/progress/standard_progress';
import { CollapseTitle } from '~/ravel_app/controls/collapse/collapse_title';
import { CollapseWidget } from '~/ravel_app/controls/collapse/collapse_widget';
import { SeparatedGroup } from '~/ravel_app/controls/grouped_list/separated_group';
import { CardInkWell } from '~/ravel_app/controls/spinner/card_ink_well';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiButtons } from '~/ravel_app/controls/ui_button/ui_buttons';
import { UiButtonsTheme } from '~/ravel_app/controls/ui_button/ui_buttons_theme';
import { UiTextButton } from '~/ravel_app/controls/ui_button/ui_text_button';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { UiRadioButton } from '~/ravel_app/controls/ui_radio/ui_radio_button';
import { UiSwitch } from '~/ravel_app/controls/ui_switch/ui_switch';
import { UiTabs } from '~/ravel_app/controls/ui_tabs/ui_tabs';
import { FormControl } from '~/ravel_app/forms/form_control';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { State } from '~/toolkit/state';
import type { GalleryEntry } from './entry';
import { FailedForm } from './failed_form';

const busy = new FormControl(true);
const ticked = new FormControl(true);
const unticked = new FormControl(false);
const open = new FormControl(true);
const tab = new FormControl('history');
const tabs = ['Действия', 'История', 'Автопереводы', 'Заказ справок', 'Управление'].map((text, index) => ({
  text,
  value: ['wallet', 'history', 'autoPayments', 'orderReport', 'settings'][index],
}));
const payments = [
  { day: '05 марта, пн', payee: 'Иван П.', amount: -1234.5 },
  { day: '05 марта, пн', payee: 'ООО «Ромашка»', amount: -250 },
  { day: '04 марта, вс', payee: 'Пополнение счёта', amount: 1234567.89 },
];
const nothing = () => {};
/** The distance between checkboxes on pages, so that each can be tapped. */
const apart = { display: 'grid', gap: '24px' };

const threeButtons = ['Позже', 'Отклонить', 'Принять'].map((text) => (
  <UiButton key={text} variant={text === 'Принять' ? undefined : 'light'} onPressed={nothing}>
    {text}
  </UiButton>
));

class Accounts extends State {
  private chosen = 'active';

  build() {
    const options = { active: 'Только действующий счет цифрового рубля', all_account: 'Все счета цифрового рубля' };
    return Object.entries(options).map(([value, text]) => (
      <UiRadioButton key={value} name="accountType" value={value} groupValue={this.chosen} onChanged={this.choose}>
        {text}
      </UiRadioButton>
    ));
  }

  private readonly choose = (value: string) => {
    this.chosen = value;
    this.redraw();
  };
}

export const buttons: GalleryEntry[] = [
  {
    title: 'Кнопки: обычная, занятая, недоступная, светлая',
    show: () => (
      <UiButtons>
        <UiButton onPressed={nothing}>Далее</UiButton>
        <UiButton onPressed={nothing} loading={busy}>
          Подтвердить
        </UiButton>
        <UiButton>Закрыть счет</UiButton>
        <UiButton variant="light" onPressed={nothing}>
          Отмена
        </UiButton>
        <UiButton variant="light" onPressed={nothing} loading={busy}>
          Отмена
        </UiButton>
        <UiButton onPressed={nothing}>Получить доступ к счету цифрового рубля в приложении банка</UiButton>
        <UiButton variant="unreadButton" onPressed={nothing}>
          Отметить прочитанным
        </UiButton>
      </UiButtons>
    ),
  },
  {
    title: 'Кнопки рядом: поровну, первая шире, в одном ряду, который прокручивается; с тенью',
    show: () => (
      <CascadeTheme
        themes={[
          UiButtonsTheme.with({ direction: 'horizontal' }),
          UiButtonsTheme.with({ key: 'scrolled', scrollable: true, padding: '0 0 8px' }),
        ]}
      >
        <div style={apart}>
          <UiButtons>{threeButtons}</UiButtons>
          <UiButtons widths={[200]}>{threeButtons.slice(1)}</UiButtons>
          <UiButtons variant="scrolled" widths={[180, 180, 180]}>
            {threeButtons}
          </UiButtons>
          <UiButton theme={{ elevationZero: false }} onPressed={nothing}>
            Далее
          </UiButton>
        </div>
      </CascadeTheme>
    ),
  },
  {
    title: 'Ссылка с иконкой',
    show: () => (
      <UiTextButton variant="suffixIcon" icon="download" onTap={nothing}>
        Скачать реестр
      </UiTextButton>
    ),
  },
  {
    title: 'Флажки и переключатель',
    show: () => (
      <div style={apart}>
        <UiCheckbox control={unticked}>Подтверждаю</UiCheckbox>
        <UiCheckbox control={ticked}>
          Ознакомлен с условиями <b>договора счета цифрового рубля</b> и принимаю их без оговорок
        </UiCheckbox>
        <UiCheckbox control={ticked} />
        <div>
          <FailedForm text="Подтвердите согласие">
            <UiCheckbox control={unticked}>С ошибкой</UiCheckbox>
            <UiErrors />
          </FailedForm>
        </div>
        <UiSwitch control={ticked}>Уведомления</UiSwitch>
        <UiSwitch control={unticked}>Уведомления</UiSwitch>
      </div>
    ),
  },
  {
    title: 'Выбор одного',
    show: () => (
      <div style={apart}>
        <Accounts />
        <FailedForm text="">
          <Accounts />
        </FailedForm>
      </div>
    ),
  },
  {
    title: 'Вкладки',
    show: () => (
      <>
        <UiTabs variant="wallet_tabs" control={tab} tabs={tabs} />
        <UiTabs control={tab} tabs={tabs.slice(0, 2)} />
        <UiTabs control={tab} tabs={tabs.slice(0, 3).map((each) => ({ ...each, icon: 'document' }))} />
      </>
    ),
  },
  {
    title: 'Суммы',
    show: () => (
      <p>
        <UiAmount amount={1234567.891} currency="RUB" />{' '}
        <UiAmount variant="finance_large" amount={-0.5} currency="RUB" /> <UiAmount amount={1000} currency="USD" />{' '}
        <UiAmount
          amount={1234.5}
          currency="RUB"
          theme={{ decimalScale: 0.7, currencyColor: 'var(--app-primary-color)' }}
        />
      </p>
    ),
  },
  {
    title: 'Сворачиваемый блок',
    show: () => (
      <Substrate>
        <CollapseTitle expanded={open} locale={{ collapse: 'Скрыть детали', expanded: 'Показать детали' }} />
        <CollapseWidget expanded={open}>
          <p>Перевод по номеру телефона</p>
          <p>Комиссия не взимается</p>
        </CollapseWidget>
      </Substrate>
    ),
  },
  {
    title: 'Список',
    show: () => (
      <SeparatedGroup
        items={payments}
        headerHash={({ day }) => day}
        headerBuilder={({ day }) => <h3>{day}</h3>}
        separator={<hr />}
        itemBuilder={({ payee, amount }) => (
          <CardInkWell onTap={nothing}>
            {payee} <UiAmount amount={amount} currency="RUB" />
          </CardInkWell>
        )}
      />
    ),
  },
  {
    title: 'Ожидание',
    show: () => (
      <>
        <Spinner />
        <StandardProgress />
        <div style={{ width: '24px', height: '24px' }}>
          <StandardProgress />
        </div>
        <StandardProgress theme={{ height: 30, durationMs: 3000 }} />
      </>
    ),
  },
];
