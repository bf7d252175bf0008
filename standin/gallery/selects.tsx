// Selects, the product selector, pictures of products and the hints beside inputs.
import type { ComponentChildren } from 'preact';
import { ProductImage } from '~/morvel_controls/product_image/product_image';
import { ProductImageTheme } from '~/morvel_controls/product_image/product_image_theme';
import { CbrpmProductSelect } from '~/morvel_controls/ui_product_select/cbrpm_product_select';
import { UiProductSelect } from '~/morvel_controls/ui_product_select/ui_product_select';
import { CbrPm } from '~/morvel_core/product/cbr_pm';
import type { Product } from '~/morvel_core/product/product';
import { replaceElement } from '~/ravel_app/app/replaceable';
import { ItemImage } from '~/ravel_app/controls/item_image/item_image';
import { UiErrors } from '~/ravel_app/controls/ui_errors/ui_errors';
import { UiSelect } from '~/ravel_app/controls/ui_select/ui_select';
import type { UiSelectTheme } from '~/ravel_app/controls/ui_select/ui_select_theme';
import { UiTooltipWidget } from '~/ravel_app/controls/ui_tooltip/ui_tooltip_widget';
import { EventService } from '~/ravel_app/event/event_service';
import { FormControl } from '~/ravel_app/forms/form_control';
import { Injector } from '~/ravel_app/injector/injector';
import { CascadeTheme } from '~/ravel_app/themes/cascade_theme';
import { VeskFlUiProductSelect } from '~/vesk_fl/widgets/ui_product_select/ui_product_select';
import type { GalleryEntry } from './entry';
import { FailedForm } from './failed_form';

// Normally the application provides these services, but it hasn't started yet when this file is loaded.
Injector.createProvider([replaceElement<typeof UiProductSelect>('UiProductSelect', VeskFlUiProductSelect)]);
if (!Injector.find(EventService)) Injector.rootProviders.set(EventService, new EventService());

type Status = { code: string; description: string };
const statuses = new FormControl<readonly Status[]>([
  { code: '01', description: 'Налогоплательщик (плательщик сборов) – юридическое лицо' },
  { code: '02', description: 'Налоговый агент' },
  { code: '06', description: 'Участник внешнеэкономической деятельности – юридическое лицо' },
  { code: '13', description: 'Налогоплательщик – физическое лицо' },
]);
const statusText = (status?: Status | string): string =>
  typeof status === 'object' ? `${status.code} - ${status.description}` : (status ?? 'Не выбрано');
const status = (value?: string, enabled?: boolean, theme?: UiSelectTheme): ComponentChildren => (
  <UiSelect
    theme={theme}
    control={new FormControl(value)}
    items={statuses}
    mapper={({ code }: Status) => code}
    textResolver={statusText}
    enabled={enabled}
  />
);

const common = { id: '1', state: 'open', currency: 'RUB', attributes: new Map(), allowOutPayments: true } as const;
const account = {
  ...common,
  category: 'account',
  name: 'Текущий счёт',
  number: '40817810000001234567',
  balance: 1_234_567.5,
  availableBalance: 1_234_567.5,
} as unknown as Product;
const card = {
  ...account,
  category: 'card',
  name: 'Дебетовая карта с кешбэком и длинным именем',
  brand: 'MIR',
} as Product;
const blockedCard = { ...card, state: 'blocked' } as Product;
const wallet = new CbrPm({
  account: '40102810000000007788',
  currency: 'RUB',
  balance: 1500,
  availableBalance: 1200,
  blockedBalance: 300,
  actualDateTime: '05.07.2025 14:03',
});
const closed = new CbrPm({
  ...wallet,
  startDate: new Date(2024, 0, 9),
  endDate: new Date(2025, 1, 1),
});
const products = new FormControl<readonly Product[]>([account, card, wallet, closed]);

const picture = (product: Product): ComponentChildren => (
  <div style={{ width: '52px', height: '40px' }}>
    <ProductImage product={product} />
  </div>
);

export const selects: GalleryEntry[] = [
  {
    title: 'Список: пустой, с выбором, выключен, с отметкой и отступами',
    show: () => (
      <>
        {status()}
        {status('02')}
        {status('13', false)}
        {status('06', true, { markSelected: true, hoverColor: 'var(--app-primary-color)', padding: '0 10px 0 20px' })}
      </>
    ),
  },
  {
    title: 'Выбор счёта: пустой, с выбором, без счетов',
    show: () => (
      <>
        <UiProductSelect control={new FormControl()} items={products} />
        <UiProductSelect control={new FormControl(card)} items={products} />
        <UiProductSelect control={new FormControl()} items={new FormControl()} placeholder="Выберите счет" />
      </>
    ),
  },
  {
    title: 'С ошибкой',
    show: () => (
      <FailedForm text="Выберите счет">
        {status()}
        <UiProductSelect control={new FormControl()} items={products} />
        <UiErrors />
      </FailedForm>
    ),
  },
  {
    title: 'Кошелёк: один и среди счетов',
    show: () => (
      <>
        <CbrpmProductSelect cbrPm={wallet} />
        <CbrpmProductSelect cbrPm={wallet} items={products} control={new FormControl<Product>(wallet)} />
      </>
    ),
  },
  {
    title: 'Картинки продуктов: счёт, карта, кошелёк, карта со значком, закрытая карта, с полосками',
    show: () => (
      <div style={{ display: 'flex', gap: '8px' }}>
        {[account, card, wallet].map(picture)}
        <CascadeTheme themes={[ProductImageTheme.with({ icon: 'corporate', showNumber: false })]}>
          {picture(card)}
        </CascadeTheme>
        {picture(blockedCard)}
        <CascadeTheme themes={[ProductImageTheme.with({ withSticks: true })]}>{picture(account)}</CascadeTheme>
      </div>
    ),
  },
  {
    title: 'Подсказка и значок',
    show: () => (
      <div style={{ display: 'flex', alignItems: 'center' }}>
        <UiTooltipWidget
          title="УИН"
          text="Введите УИН (20-25 цифр) из квитанции/требования. При отсутствии – укажите значение 0."
        />
        <ItemImage icon="corporate" />
      </div>
    ),
  },
];
