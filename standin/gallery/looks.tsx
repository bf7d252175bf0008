// What themes can change in the controls.
import { of } from 'rxjs';
import { ProductImage } from '~/morvel_controls/product_image/product_image';
import { ProductImageTheme } from '~/morvel_controls/product_image/product_image_theme';
import { UiDateRange } from '~/morvel_controls/ui_date_range/ui_date_range';
import { UiDateRangeTheme } from '~/morvel_controls/ui_date_range/ui_date_range_theme';
import { DefaultProductSelect } from '~/morvel_controls/ui_product_select/ui_product_select';
import { UiProductSelectTheme } from '~/morvel_controls/ui_product_select/ui_product_select_theme';
import type { Product } from '~/morvel_core/product/product';
import { CollapseExpansionTheme } from '~/ravel_app/controls/collapse/collapse_expansion_theme';
import { CollapseTitle } from '~/ravel_app/controls/collapse/collapse_title';
import { ItemImage } from '~/ravel_app/controls/item_image/item_image';
import { ItemImageTheme } from '~/ravel_app/controls/item_image/item_image_theme';
import { Spinner } from '~/ravel_app/controls/spinner/spinner';
import { SpinnerTheme } from '~/ravel_app/controls/spinner/spinner_theme';
import { Substrate } from '~/ravel_app/controls/spinner/substrate';
import { SubstrateTheme } from '~/ravel_app/controls/spinner/substrate_theme';
import { UiAmount } from '~/ravel_app/controls/ui_amount/ui_amount';
import { UiAmountTheme } from '~/ravel_app/controls/ui_amount/ui_amount_theme';
import { UiAutocomplete } from '~/ravel_app/controls/ui_autocomplete/ui_autocomplete';
import { UiAutocompleteTheme } from '~/ravel_app/controls/ui_autocomplete/ui_autocomplete_theme';
import { UiButton } from '~/ravel_app/controls/ui_button/ui_button';
import { UiButtonTheme } from '~/ravel_app/controls/ui_button/ui_button_theme';
import { UiTextButton } from '~/ravel_app/controls/ui_button/ui_text_button';
import { UiTextButtonTheme } from '~/ravel_app/controls/ui_button/ui_text_button_theme';
import { UiCheckbox } from '~/ravel_app/controls/ui_checkbox/ui_checkbox';
import { UiCheckboxTheme } from '~/ravel_app/controls/ui_checkbox/ui_checkbox_theme';
import { UiDatePicker } from '~/ravel_app/controls/ui_date_picker/ui_date_picker';
import { UiDatePickerTheme } from '~/ravel_app/controls/ui_date_picker/ui_date_picker_theme';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { UiErrorsTheme } from '~/ravel_app/controls/ui_errors/ui_errors_theme';
import { InputIcon } from '~/ravel_app/controls/ui_input/input_icon';
import { InputSuffixIconTheme } from '~/ravel_app/controls/ui_input/input_suffix_icon_theme';
import { UiInput } from '~/ravel_app/controls/ui_input/ui_input';
import { UiInputTheme } from '~/ravel_app/controls/ui_input/ui_input_theme';
import { UiLabel } from '~/ravel_app/controls/ui_label/ui_label';
import { UiLabelTheme } from '~/ravel_app/controls/ui_label/ui_label_theme';
import { UiPopupTheme } from '~/ravel_app/controls/ui_popup/ui_popup_theme';
import { UiRadioButton } from '~/ravel_app/controls/ui_radio/ui_radio_button';
import { UiRadioButtonTheme } from '~/ravel_app/controls/ui_radio/ui_radio_button_theme';
import { UiSelect } from '~/ravel_app/controls/ui_select/ui_select';
import { UiSelectTheme } from '~/ravel_app/controls/ui_select/ui_select_theme';
import { UiSwitch } from '~/ravel_app/controls/ui_switch/ui_switch';
import { UiSwitchTheme } from '~/ravel_app/controls/ui_switch/ui_switch_theme';
import { UiTabs } from '~/ravel_app/controls/ui_tabs/ui_tabs';
import { UiTabsTheme } from '~/ravel_app/controls/ui_tabs/ui_tabs_theme';
import { UiTooltipTheme } from '~/ravel_app/controls/ui_tooltip/ui_tooltip_theme';
import { UiTooltipWidget } from '~/ravel_app/controls/ui_tooltip/ui_tooltip_widget';
import { FormControl } from '~/ravel_app/forms/form_control';
import { accent, green, themed, tint } from './themed';

const nothing = () => {};
const on = new FormControl(true);
const off = new FormControl(false);
const now = new Date();
const days = new FormControl(['1 число', '2 число', '3 число', '4 число', '5 число', '6 число', '7 число']);
const common = { currency: 'RUB', balance: 1500.5, availableBalance: 1500.5 };
const accounts = new FormControl<readonly Product[]>([
  { ...common, id: '1', name: 'Текущий счёт', number: '40817810000001234567' },
  { ...common, id: '2', name: 'Накопительный счёт', number: '42301810000007654321' },
]);

export const looks = themed([
  [
    'Текстовое поле, его метка и значок',
    () => (
      <>
        <UiLabel text="Получатель" />
        <UiInput
          control={new FormControl('Анна')}
          theme={{ suffix: <InputIcon icon="person" label="Выбрать" onPressed={nothing} /> }}
        />
        <UiInput control={new FormControl('Недоступно')} enabled={false} />
      </>
    ),
    UiLabelTheme.with({ padding: '0 0 4px', fontWeight: 700, fontSize: 13, color: accent, alignment: 'center' }),
    UiInputTheme.with({
      height: 64,
      fillColor: tint,
      borderWidth: '1px',
      focusedBorderWidth: '2px',
      borderRadius: '12px',
      borderColor: accent,
      focusedBorderColor: green,
      disabledBorderColor: 'transparent',
      contentPadding: '0 12px',
      textAlignVertical: 'end',
      textColor: accent,
      cursorColor: green,
      fontSize: 20,
    }),
    InputSuffixIconTheme.with({ color: accent, focusedColor: green, size: 18, minSize: 44, margin: '0', padding: '0' }),
  ],
  [
    'Ошибки',
    () => <UiErrors errors={['Введите сумму', 'Выберите счёт']} />,
    UiErrorsTheme.with({ showAll: true, alignment: 'end', color: accent }),
  ],
  [
    'Список, который открывается',
    () => <UiSelect control={new FormControl('3 число')} items={days} textResolver={String} />,
    UiSelectTheme.with({
      icon: 'calendar',
      iconColor: accent,
      lineColor: accent,
      focusLineColor: green,
      valueColor: accent,
      fontSize: 14,
      fontWeight: 700,
      padding: '0 12px',
      color: accent,
      markSelected: false,
    }),
    UiPopupTheme.with({
      left: 16,
      top: 8,
      maxHeight: 120,
      borderRadius: '16px',
      listPadding: '0',
      contentPadding: '12px',
      backgroundColor: 'var(--app-tooltip-color)',
      elevation: 20,
      shadowColor: accent,
    }),
  ],
  [
    'Выбор счёта без оформления банка',
    () => <DefaultProductSelect control={new FormControl(accounts.value?.[0])} items={accounts} />,
    UiProductSelectTheme.with({ lineColor: accent, focusLineColor: green, valueColor: accent }),
  ],
  [
    'Картинка счёта',
    () => (
      <div style={{ width: '52px', height: '40px' }}>
        <ProductImage product={accounts.value?.[0]} />
      </div>
    ),
    ProductImageTheme.with({
      backgroundColor: tint,
      borderRadius: 12,
      icon: 'corporate',
      iconSize: 28,
      iconColor: accent,
      withSticks: true,
      stickColor: accent,
    }),
  ],
  [
    'Поле с подсказками',
    () => {
      const control = new FormControl<string>();
      const suggest = () => of(['044525225', '044525974']);
      return (
        <UiAutocomplete control={control} search={suggest} suggestionBuilder={String} onSelected={nothing}>
          <UiInput placeholder="БИК" control={control} />
        </UiAutocomplete>
      );
    },
    UiAutocompleteTheme.with({ padding: '20px 32px' }),
  ],
  [
    'Дата, которую выбирают в окне',
    () => <UiDatePicker control={new FormControl(now)} firstDate={now} />,
    UiDatePickerTheme.with({
      height: 72,
      padding: '0 12px',
      icon: 'calendar',
      iconSize: 28,
      iconColor: accent,
      focusIconColor: green,
      lineColor: accent,
      focusLineColor: green,
      brightness: 'dark',
      surfaceColor: '#1e2a38',
      onSurfaceColor: '#fff',
      primaryColor: '#ffd166',
      onPrimaryColor: '#1e2a38',
      primaryContainerColor: '#2f4057',
      secondaryColor: '#ffd166',
      backgroundColor: '#fff',
      onBackgroundColor: '#1e2a38',
      errorColor: '#ff9b9f',
    }),
  ],
  [
    'Дата, которую выбирают в календаре',
    () => <UiDateRange control={new FormControl(now)} />,
    UiDateRangeTheme.with({
      icon: 'edit',
      iconSize: 18,
      iconColor: green,
      inputTheme: { fillColor: tint, contentPadding: '0 12px' },
    }),
  ],
  [
    'Подсказка',
    () => <UiTooltipWidget title="УИН" text="Введите УИН из квитанции." />,
    UiTooltipTheme.with({
      icon: 'document',
      iconPadding: '0 0 0 24px',
      titleFontSize: 24,
      textColor: accent,
      mobileContentPadding: 32,
      mobileButtonSpacer: 48,
      mobileBorderRadius: 24,
    }),
  ],
  [
    'Кнопки',
    () => (
      <>
        <UiButton onPressed={nothing}>Далее</UiButton>
        <UiTextButton icon="download" onTap={nothing}>
          Скачать реестр
        </UiTextButton>
        <UiTextButton variant="plain" icon="download" onTap={nothing}>
          Скачать
        </UiTextButton>
      </>
    ),
    UiButtonTheme.with({
      backgroundColor: tint,
      textColor: accent,
      borderColor: accent,
      borderRadius: 32,
      width: 'auto',
      minWidth: 200,
      padding: '0 32px',
      height: 64,
      textSize: 20,
      titleWeight: 700,
    }),
    UiTextButtonTheme.with({
      textColor: accent,
      textSize: 13,
      fontWeight: 700,
      iconFirst: true,
      iconSize: 18,
      iconWidth: 24,
      iconSpacing: 16,
    }),
    UiTextButtonTheme.with({ key: 'plain', hideIcon: true }),
  ],
  [
    'Флажок, переключатель и выбор одного',
    (copy) => (
      <div style={{ display: 'grid', gap: '24px' }}>
        <UiCheckbox control={on}>Подтверждаю</UiCheckbox>
        <UiCheckbox control={off}>Подтверждаю</UiCheckbox>
        <UiSwitch control={on}>Уведомления</UiSwitch>
        <UiRadioButton name={copy} value="1" groupValue="1" onChanged={nothing}>
          Все счета
        </UiRadioButton>
      </div>
    ),
    UiCheckboxTheme.with({
      backgroundColor: green,
      borderColor: green,
      borderRadius: 10,
      width: 32,
      height: 32,
      textColor: green,
      textSize: 13,
      padding: '0 0 0 16px',
    }),
    UiSwitchTheme.with({ padding: '0', width: 56, height: 32, innerSize: 24 }),
    UiRadioButtonTheme.with({ size: 32, dotSize: 20 }),
  ],
  [
    'Вкладки',
    () => (
      <UiTabs
        control={new FormControl(1)}
        tabs={[
          { value: 1, text: 'Действия' },
          { value: 2, text: 'История' },
        ]}
      />
    ),
    UiTabsTheme.with({
      height: 60,
      margin: 16,
      padding: '0 16px',
      textSize: 14,
      textColor: accent,
      unselectedTextColor: green,
      indicatorColor: accent,
      indicatorWidth: 4,
      tabColor: tint,
      selectedTabColor: 'transparent',
      labelPadding: '0 4px',
      tabPadding: '8px',
      borderRadius: 8,
      showDivider: false,
    }),
  ],
  [
    'Сумма',
    () => <UiAmount amount={1234.5} currency="RUB" />,
    UiAmountTheme.with({
      fontSize: 28,
      fontWeight: 700,
      color: green,
      separator: '.',
      decimalScale: 0.6,
      decimalColor: accent,
      decimalFontWeight: 400,
      currencyColor: green,
      currencyFontWeight: 700,
    }),
  ],
  [
    'Заголовок сворачиваемого блока, на карточке',
    () => (
      <Substrate>
        <CollapseTitle expanded={off} locale={{ expanded: 'Показать детали', collapse: 'Скрыть детали' }} />
      </Substrate>
    ),
    CollapseExpansionTheme.with({
      textColor: accent,
      textSize: 20,
      fontWeight: 700,
      padding: '0',
      titleAlignment: 'center',
    }),
    SubstrateTheme.with({ color: tint, borderRadius: 24, padding: '4px', margin: '0 24px', shadows: 'none' }),
  ],
  [
    'Ожидание и значок',
    () => (
      <>
        <Spinner />
        <ItemImage icon="corporate" />
      </>
    ),
    SpinnerTheme.with({ color: green, width: 40, height: 40, strokeWidth: 3 }),
    ItemImageTheme.with({ backgroundColor: tint }),
  ],
]);
