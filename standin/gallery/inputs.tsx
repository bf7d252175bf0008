// Text inputs, their labels and error texts, and the code input.
import { of } from 'rxjs';
import { phoneCombinedInputFormatter } from '~/ravel_app/controls/masks/input_kinds';
import { UiAutocomplete } from '~/ravel_app/controls/ui_autocomplete/ui_autocomplete';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { UiField } from '~/ravel_app/controls/ui_field/ui_field';
import { InputIcon } from '~/ravel_app/controls/ui_input/input_icon';
import { UiInput } from '~/ravel_app/controls/ui_input/ui_input';
import { UiLabel } from '~/ravel_app/controls/ui_label/ui_label';
import { UiPinInput } from '~/ravel_app/controls/ui_pin_input/ui_pin_input';
import { UiPinInputTheme } from '~/ravel_app/controls/ui_pin_input/ui_pin_input_theme';
import { UiSwitch } from '~/ravel_app/controls/ui_switch/ui_switch';
import { FormControl } from '~/ravel_app/forms/form_control';
import { BlockTitle, FooterStart, FormScaffold, Paragraph } from '~/ravel_app/forms/form_scaffold';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import type { GalleryEntry } from './entry';
import { FailedForm } from './failed_form';

const payee = { formatters: [phoneCombinedInputFormatter('account')] };
const banks = ['044525225', '044525974', '045004641'];
const purpose = 'Перевод за аренду квартиры в июле и за коммунальные услуги по квитанции от 5 июля';

export const inputs: GalleryEntry[] = [
  {
    title: 'Пустое поле',
    show: () => (
      <UiField label={<UiLabel text="Наименование автоперевода" forKey="templateName" />}>
        <UiInput name="templateName" control={new FormControl()} placeholder="Не выбрано" />
      </UiField>
    ),
  },
  {
    title: 'Сумма',
    show: () => (
      <>
        <UiInput variant="amount_input" type="amount" placeholder="0.00" control={new FormControl()} />
        <UiInput variant="amount_input" type="amount" placeholder="0.00" control={new FormControl(1234567.5)} />
      </>
    ),
  },
  {
    title: 'Получатель, с выбором из контактов',
    show: () => {
      const icon = <InputIcon icon="person" label="Выбрать из контактов" onPressed={() => {}} />;
      const control = new FormControl('+79123456789');
      return <UiInput type="walletPhoneAndAccount" theme={{ ...payee, suffix: icon }} control={control} />;
    },
  },
  {
    title: 'Несколько строк',
    show: () => <UiInput type="textarea" theme={{ minLines: 2 }} maxLength={210} control={new FormControl(purpose)} />,
  },
  {
    title: 'Только чтение, выключено, пароль скрытый и показанный',
    show: () => (
      <>
        <UiInput readOnly control={new FormControl('7707083893')} />
        <UiInput enabled={false} control={new FormControl('7707083893')} />
        <UiInput type="password" control={new FormControl('secret')} />
        <UiInput type="password" obscureText={false} control={new FormControl('secret')} />
      </>
    ),
  },
  {
    title: 'С подсказками',
    show: () => {
      const control = new FormControl<string>();
      const suggest = (text: string) => of(banks.filter((bank) => bank.startsWith(text)));
      return (
        <UiAutocomplete
          control={control}
          search={suggest}
          suggestionBuilder={String}
          onSelected={(bank) => control.setValue(bank)}
        >
          <UiInput type="stringInteger" maxLength={9} placeholder="БИК" control={control} />
        </UiAutocomplete>
      );
    },
  },
  { title: 'Поиск', show: () => <UiInput variant="find" placeholder="Поиск" control={new FormControl()} /> },
  {
    title: 'Плавающая подсказка',
    show: () => (
      <>
        <UiInput theme={{ placeholderType: 'float' }} placeholder="Город" control={new FormControl()} />
        <UiInput theme={{ placeholderType: 'float' }} placeholder="Город" control={new FormControl('Тольятти')} />
      </>
    ),
  },
  {
    title: 'Ошибка',
    show: () => (
      <FailedForm text="Недостаточно средств для совершения операции">
        <UiLabel text="Сумма" forKey="amount" />
        <UiInput name="amount" variant="amount_input" type="amount" control={new FormControl(5000)} />
        <UiErrors forKey="amount" />
      </FailedForm>
    ),
  },
  {
    title: 'Простая форма',
    show: () => (
      <FormScaffold>
        <BlockTitle>Автоперевод</BlockTitle>
        <UiInput placeholder="Наименование" control={new FormControl()} />
        <UiSwitch name="notify" control={new FormControl(true)} />
        <UiLabel text="Сообщать о переводах" forKey="notify" />
        <Paragraph>Комиссия не взимается</Paragraph>
        <FooterStart />
        <UiButton onPressed={() => {}}>Сохранить</UiButton>
      </FormScaffold>
    ),
  },
  {
    title: 'Код из SMS',
    show: () => (
      <>
        <UiPinInput length={6} control={new FormControl('123')} />
        <FailedForm text="Неверный код">
          <UiPinInput length={4} control={new FormControl('1234')} />
          <UiErrors variant="center_error" />
        </FailedForm>
        <UiPinInput length={5} control={new FormControl('iW1Ж')} />
        <UiPinInput length={4} control={new FormControl('123')} obscureText />
        <CascadeTheme themes={[UiPinInputTheme.with({ arrangement: 'center', color: 'var(--app-primary-color)' })]}>
          <UiPinInput length={4} control={new FormControl('123')} />
        </CascadeTheme>
      </>
    ),
  },
];
