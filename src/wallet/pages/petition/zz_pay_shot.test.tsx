import { test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { startModule } from '~standin/driver/module';
import { serveContacts } from '~standin/host/contacts_channel';
import { serveSms } from '~standin/host/sms_channel';
import { company, person } from '~standin/sdk/seed';

for (const [mode, w, h] of [['light', 390, 844], ['dark', 390, 844], ['light', 320, 640]] as const) {
  test(`phone ${mode} ${w}`, { timeout: 60000 }, async () => {
    await page.viewport(w, h);
    vi.spyOn(console, 'log').mockReturnValue();
    const t0 = performance.now();
    const m = await startModule({ owner: { ...person, password: undefined }, preferences: [['currentTheme', mode]] });
    console.info('started', performance.now() - t0);
    serveSms(m.host);
    serveContacts(m.host, () => ({ name: 'А', phone: '8 900 400-40-04' }));
    let n = 0;
    const shot = async (name: string) => {
      await new Promise((r) => setTimeout(r, 500));
      await page.screenshot({ path: `__screenshots__/pay/phone_${mode}_${w}_${++n}_${name}.png` });
    };
    await m.open('petition/wallet_by_phone_transfer');
    await m.sees('Получатель средств');
    await shot('edit');
    await m.tap('Продолжить');
    await shot('errors');
    await m.tap('Выбрать из контактов');
    await userEvent.fill(page.getByLabelText('Сумма'), '150.5');
    await userEvent.fill(page.getByLabelText('Сообщение получателю'), 'За обед');
    await shot('filled');
    const t1 = performance.now();
    await m.tap('Продолжить');
    await m.sees('Подтверждение');
    console.info('to sign', performance.now() - t1);
    await shot('sign');
    await m.tap('Подтвердить');
    await m.sees('Введите код подтверждения');
    await userEvent.keyboard(m.sms.at(-1)?.code ?? '');
    await shot('code');
    await userEvent.click(page.getByRole('button', { name: 'Подтвердить' }).last());
    await m.sees('Перевод выполнен');
    await shot('result');
    await m.tap('Информация об операции');
    await shot('details');
    console.info(m.routes(), m.bank.balance('40901810000000001001'), m.told('c2cFinished'));
  });
}
