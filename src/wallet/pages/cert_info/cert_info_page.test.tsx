import { expect, test } from 'vitest';
import { startModule } from '~standin/driver/module';
import { person } from '~standin/sdk/seed';

const start = () => startModule({ owner: { ...person, password: undefined } });

test('shows the wallet’s certificate, with its dates and times in UTC', async () => {
  const { open, root, sees } = await start();
  await open('cbr_pm/cert_info');
  await sees(person.participantId);
  const today = new Date().toISOString().slice(0, 10).split('-').reverse().join('.');
  expect(root.textContent).toMatch(
    new RegExp(
      `Версия2Алгоритм[\\d.]+Срок действияНе раньше${today} \\d\\d:\\d\\d:\\d\\dНе позднее.+` +
        `ИздательПриобретенное имяУдостоверяющий центр.+` +
        `СубъектКод страныRUИдентификатор участника${person.participantId}ТипБанкНазначениеCBDC` +
        `Идентификатор счета цифрового рубля${person.walletId}`,
    ),
  );
});

test('shows an error and closes the page if the SDK doesn’t return the certificate', async () => {
  const { sdk, open, sees, routes } = await start();
  sdk.failNext('cbrpm_user_cert', { status: -1 });
  await open('cbr_pm/cert_info');
  await sees('Произошла ошибка');
  expect(routes()).toEqual(['summary']);
});
