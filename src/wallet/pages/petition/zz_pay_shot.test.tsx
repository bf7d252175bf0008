import { test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { startModule } from '~standin/driver/module';
import { serveContacts } from '~standin/host/contacts_channel';
import { company, person } from '~standin/sdk/seed';
import '~/tolmo/main.css';

for (const [mode, w, h] of [['light', 390, 844], ['dark', 390, 844], ['light', 320, 640]] as const) {
  for (const kind of ['phone', 'b2b']) test(`${kind} ${mode} ${w}`, { timeout: 60000 }, async () => {
    await page.viewport(w, h);
    vi.spyOn(console, 'info').mockReturnValue();
    const owner = { ...(kind === 'phone' ? person : company), password: undefined };
    const m = await startModule({ owner, preferences: [['currentTheme', mode]] });
    serveContacts(m.host, () => ({ name: 'А', phone: '8 900 400-40-04' }));
    let n = 0;
    const shot = async (name: string) => {
      await new Promise((r) => setTimeout(r, 400));
      await page.screenshot({ path: `__screenshots__/pay/${kind}_${mode}_${w}_${++n}_${name}.png` });
    };
    if (kind === 'phone') {
      await m.open('petition/wallet_by_phone_transfer');
      await m.sees('Получатель средств');
      await shot('edit');
      await m.tap('Продолжить');
      await shot('errors');
      await m.tap('Выбрать из контактов');
      await m.fill({ Сумма: '150.5', 'Сообщение получателю': 'За обед' });
      m.bank.scriptFraud('SUSPECT');
    } else {
      await m.open('petition/wallet_b2b_transfer');
      await m.sees('По номеру счета');
      await shot('edit');
      await userEvent.click(page.getByRole('tab', { name: 'По реквизитам', exact: true }));
      await m.tap('Продолжить');
      await shot('errors');
      await m.fill({ 'ОГРН получателя': '1037700000030', 'ИНН получателя': '7700000030', 'КПП получателя': '770001001', Сумма: '1234567.5', 'Назначение платежа': 'Оплата по договору №12 от 01.02.2026 за поставку оборудования, в том числе НДС 20%' });
      await m.tap('Продолжить');
      await shot('refused');
      await m.fill({ Сумма: '1234.5' });
    }
    await m.tap('Продолжить');
    if (kind === 'phone') { await m.sees('Продолжить подозрительную операцию?'); await shot('fraud'); await m.tap('Продолжить'); }
    await m.sees('Подтверждение');
    await shot('sign');
    await m.tap('Подтвердить');
    await m.sees('Введите код подтверждения');
    await userEvent.keyboard(m.sms.at(-1)?.code ?? '');
    await m.tap('Подтвердить');
    await m.sees('Перевод выполнен');
    await shot('result');
    await m.tap('Информация об операции');
    await shot('details');
  });
}
