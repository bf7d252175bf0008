// Tests the layouts of pages, dialogs and sheets in a navigator, with touches and with an open keyboard.
import { type ComponentChildren, createRef } from 'preact';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Device } from '~/host/device';
import { HostPort } from '~/host/host_port';
import { FormDocumentScaffold } from '~/morvel_widgets/doc_scaffold/document_scaffold';
import { TitleRouter } from '~/morvel_widgets/doc_scaffold/header';
import { Injector } from '~/ravel_app/injector/injector';
import { AppLocale } from '~/ravel_app/localization/app_locale';
import { L10n } from '~/ravel_app/localization/l10n';
import { LocalizationProvider } from '~/ravel_app/localization/localization_provider';
import { L10nInfo } from '~/ravel_app/localization/page_texts';
import { RouterLayout } from '~/ravel_app/router/router_layout';
import { afterFrame } from '~/toolkit/after_frame';
import { Navigator } from '~/toolkit/navigator';
import { Route, type RouteOptions } from '~/toolkit/route';
import { State } from '~/toolkit/state';
import { mount, settled } from '~standin/driver/mount';
import { memoryHost } from '~standin/host/memory_host';
import { type DefaultDialogLayout, DialogLayout } from './dialog_layout';
import { dialogRoute } from './dialog_route';
import { LayoutBottomSheet } from './layout_bottom_sheet';
import { MobileHeader } from './mobile_header';
import { PageLayout, simpleLayout } from './page_layout';

class App extends AppLocale(State<{ children?: ComponentChildren }>) {
  readonly localization = new LocalizationProvider({ preferences: new Map(), locale: 'ru_RU' });
  readonly localized = {};
  build() {
    return this.props.children;
  }
}

class Page extends L10n(MobileHeader(State<{ children?: ComponentChildren }>)) {
  override initState() {
    super.initState();
    RouterLayout.of(this)?.setPage(this);
    RouterLayout.of(this)?.setTitle(this.l10n('title'));
  }
  getActionWidget() {
    return <button type="button">Уведомления</button>;
  }
  build() {
    return this.props.children ?? this.l10n('title');
  }
}

function start() {
  const ref = createRef<Navigator>();
  mount(
    <App>
      <Navigator ref={ref} routeFor={() => new Route(() => null)} />
    </App>,
  );
  const navigator = ref.current as Navigator;
  navigator.push(new Route(() => 'first'));
  const push = async (content: ComponentChildren, options?: RouteOptions) => {
    const route = new Route(
      () => (
        <RouterLayout data={{}}>
          <L10nInfo table={{ title: 'Перевод' }}>{content}</L10nInfo>
        </RouterLayout>
      ),
      options,
    );
    navigator.push(route);
    await route.opened;
    return route;
  };
  return { navigator, push };
}

/**
 * Simulates a phone, and returns a function that sets the height of its keyboard. A height of 0 closes the keyboard.
 */
async function phone() {
  const { host, tolmoHost } = memoryHost();
  const device = new Device(new HostPort(tolmoHost));
  await device.open();
  Injector.rootProviders.set(Device, device);
  const keyboard = (height: number) => host.call('system', 'insets', { top: 24, bottom: 0, keyboard: height });
  onTestFinished(async () => {
    await keyboard(0);
    Injector.rootProviders.clear();
    tolmoHost.close();
  });
  return keyboard;
}

test('the title bar shows title, action and back button; a page without a title bar shows its own title', async () => {
  const { navigator, push } = start();
  const titled = (
    <Page>
      <TitleRouter />
    </Page>
  );
  await push(simpleLayout(titled));
  await expect.element(page.getByRole('heading', { name: 'Перевод' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Уведомления' })).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Назад' }));
  expect(navigator.routes.length).toBe(1);
  await push(<PageLayout variant="summary">{titled}</PageLayout>);
  await expect.element(page.getByRole('heading', { name: 'Перевод' })).toBeVisible();
});

test('a field that stays visible above the keyboard does not move when the keyboard opens', async () => {
  const keyboard = await phone();
  const { push } = start();
  const fields = Array.from({ length: 20 }, (_, index) => <input key={index} style={{ height: '60px' }} />);
  await push(simpleLayout(<FormDocumentScaffold buttons="Продолжить">{fields}</FormDocumentScaffold>));
  const field = page.getByRole('textbox').nth(9).element() as HTMLElement;
  const top = () => Math.round(field.getBoundingClientRect().top);
  await keyboard(0);
  const scrolled = new Promise((resolve) =>
    document.addEventListener('scroll', resolve, { capture: true, once: true }),
  );
  field.scrollIntoView({ block: 'start' });
  await scrolled;
  field.focus();
  const before = top();
  await keyboard(500);
  for (let frames = 0; frames < 10; frames++) {
    // Check after each frame, because the customer would see even a short jump.
    await new Promise(requestAnimationFrame);
    await settled();
    expect(top()).toBe(before);
  }
});

test('rotating the phone while one page covers another doesn’t crash the web view', async () => {
  const { push } = start();
  onTestFinished(() => page.viewport(390, 844));
  for (const buttons of ['Продолжить', 'Подтвердить']) {
    await push(simpleLayout(<FormDocumentScaffold buttons={buttons}>{buttons}</FormDocumentScaffold>));
  }
  // Web view 114 crashes here if covered pages are hidden with `content-visibility`.
  await page.viewport(740, 360);
  await page.viewport(390, 844);
  await expect.element(page.getByText('Подтвердить').first()).toBeVisible();
});

test.each([
  ['page', (content: ComponentChildren) => simpleLayout(content), undefined],
  ['dialog', (content: ComponentChildren) => <DialogLayout>{content}</DialogLayout>, { look: 'fade' }],
  ['sheet', (content: ComponentChildren) => <LayoutBottomSheet>{content}</LayoutBottomSheet>, { look: 'sheet' }],
] as const)('the focused field stays visible above the keyboard in a %s', async (_, layout, options) => {
  const keyboard = await phone();
  const { push } = start();
  await push(
    layout(
      <>
        <div style={{ flex: 'none', height: '560px' }} />
        <input />
      </>,
    ),
    options,
  );
  const field = page.getByRole('textbox').element() as HTMLElement;
  field.focus();
  await keyboard(300);
  await expect.poll(() => field.getBoundingClientRect().bottom).toBeLessThanOrEqual(544);
  expect(field.getBoundingClientRect().top).toBeGreaterThan(24);

  onTestFinished(() => page.viewport(390, 844));
  await page.viewport(740, 360);
  await keyboard(200);
  await expect.poll(() => field.getBoundingClientRect().bottom).toBeLessThanOrEqual(160);
  expect(field.getBoundingClientRect().top).toBeGreaterThan(24);

  // The customer scrolls away from the field. Closing the keyboard must not scroll back to it.
  field.previousElementSibling?.scrollIntoView();
  await keyboard(0);
  await new Promise((resolve) => afterFrame(() => resolve(undefined)));
  expect(field.getBoundingClientRect().top).toBeGreaterThan(360);
});

test('a dialog opened from code uses the texts of the opening page, and returns a value to this page', async () => {
  const { navigator, push } = start();
  const opener = createRef<Page>();
  const frame = createRef<DefaultDialogLayout>();
  await push(simpleLayout(<Page ref={opener} />));
  const dialog = dialogRoute<string>(opener.current as Page, (close) => (
    <DialogLayout ref={frame}>
      <Page />
      <button type="button" onClick={() => close('да')}>
        Ок
      </button>
    </DialogLayout>
  ));
  const answer = navigator.push(dialog);
  await dialog.opened;
  await expect.element(page.getByRole('dialog').getByText('Перевод')).toBeVisible();
  await expect.poll(() => frame.current?.size?.width).toBe(326);
  await userEvent.click(page.getByRole('button', { name: 'Ок' }));
  expect(await answer).toBe('да');
});

/** Drags a finger down by these steps in pixels, holds it still for a moment, and lifts it. */
async function pull(target: Element, ...steps: number[]) {
  let clientY = target.getBoundingClientRect().top;
  const send = (type: string) => {
    const touch = new Touch({ identifier: 1, target, clientX: 100, clientY });
    const touches = type === 'touchend' ? [] : [touch];
    target.dispatchEvent(new TouchEvent(type, { touches, changedTouches: [touch], bubbles: true, cancelable: true }));
  };
  send('touchstart');
  for (const step of [...steps, 0]) {
    clientY += step;
    await new Promise((resolve) => setTimeout(resolve, 20));
    send('touchmove');
  }
  send('touchend');
}

test('a sheet closes if it is dragged down most of the way while its list is scrolled to the top', async () => {
  const { navigator, push } = start();
  const route = await push(
    <LayoutBottomSheet heightPercent={70} titleContainer="Счета">
      <div id="list" style={{ height: '2000px' }} />
    </LayoutBottomSheet>,
    { look: 'sheet' },
  );
  await expect.element(page.getByRole('dialog', { name: 'Счета' })).toBeVisible();
  const list = document.querySelector('#list') as HTMLElement;
  const sheet = list.parentElement?.parentElement as HTMLElement;
  expect(sheet.offsetHeight).toBe(Math.round(844 * 0.7));
  const area = list.parentElement as HTMLElement;
  area.scrollTop = 100;
  await expect.element(page.getByRole('heading', { name: 'Счета' })).toBeInViewport({ ratio: 1 });
  await pull(list, 10, 600);
  expect(route.motion.value).toBe(1);
  area.scrollTop = 0;
  await pull(list, 10, sheet.offsetHeight * 0.58);
  expect(route.motion.value).toBeLessThan(0.5);
  await expect.poll(() => route.motion.value).toBe(1);
  expect(route.isCurrent).toBe(true);
  await pull(list, 10, sheet.offsetHeight * 0.65);
  expect(navigator.routes.length).toBe(1);
});
