// Banks may leave out optional fields of their replies. Every operation must work all the same.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { omissionStyles } from '~standin/bank/minimal_replies';
import { newcomerId } from '~standin/bank/seed';
import { addPayment } from '~standin/bank/seed_history';
import { chooseFile } from '~standin/driver/chosen_file';
import { startModule } from '~standin/driver/module';
import { touch } from '~standin/driver/tapping';
import { serveLogin } from '~standin/host/login_channel';
import sample from '~standin/sample/salaries.xml?url';
import { company, type KeyOwner, person } from '~standin/sdk/seed';
import { payments } from './payments';

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 5, 9, 30) });
});
afterEach(() => void vi.useRealTimers());

type Module = Awaited<ReturnType<typeof startModule>>;
type Operation = {
  owner?: KeyOwner;
  customerId?: number;
  go(module: Module, code: string): Promise<unknown>;
  /** The text that the customer sees at the end. */
  done: string | RegExp;
};

const agree = () => touch(page.getByRole('checkbox').last());
async function confirm({ tap, enterCode }: Module) {
  await tap('Подтвердить');
  await enterCode();
}

/** Makes a payment, beginning with its form. With `asks`, the module shows a message before it saves the payment. */
const pay =
  (texts: Record<string, string>, { args = {}, asks = false } = {}) =>
  async (module: Module, code: string) => {
    await module.open(`petition/${code}`, args);
    await module.fill(texts);
    await module.tap('Продолжить');
    if (asks) await module.tap('Ок');
    await confirm(module);
  };

const byPhone = { 'Получатель средств': '9004004004', Сумма: '10' };
const planned = { ...byPhone, 'Назначение платежа': 'Долг', 'Наименование автоперевода': 'Анне' };
const toCompany = { 'Номер счета цифрового рубля получателя': '40901810000000003003', 'Назначение платежа': 'Счет' };
const charge = {
  FROM_NATIVE: 'true',
  channelForFinish: 'wallet_channel',
  ...{ amount: '12.50', purpose: 'Налог', uin: '10000000000000000001', payeeName: 'Налоговая служба' },
  ...{ payeeAccount: '03100000000000005005', payeeBankBic: '044525000', payeeBankAccount: '40102810000000005005' },
  ...{ payeeInn: '7700000050', payeeKpp: '770001001', tax101: '13', tax104: '0', tax105: '0', tax106: '0' },
  ...{ tax107: '0', tax108: '0', tax109: '0' },
};

/** The operations to test, keyed by document type. */
const operations: Record<string, Operation> = {
  wallet_by_phone_transfer: { go: pay(byPhone), done: 'Перевод выполнен' },
  wallet_b2b_transfer: {
    owner: company,
    go: pay({ ...toCompany, Сумма: '12' }),
    done: 'Перевод выполнен',
  },
  wallet_c2b_transfer: {
    go: pay({}, { args: { uri: 'https://qr.example/AD10000000000001' } }),
    done: 'Оплата по QR-коду успешно выполнена',
  },
  wallet_b2c_refund_transfer: {
    owner: company,
    async go(module) {
      const { bank, open, tap } = module;
      addPayment(bank, company.walletId, { type: 'wallet_c2b_transfer', amount: 150, at: new Date() });
      await open(`cbr_pm/details/${company.walletId}`);
      await touch(page.getByRole('tab', { name: 'История' }));
      await tap(/150,00/);
      await tap('Возврат');
      await tap('Продолжить');
      await confirm(module);
    },
    done: 'Возврат выполнен',
  },
  wallet_replenishment: { go: pay({ Сумма: '500' }), done: 'Пополнение выполнено' },
  wallet_sell: { go: pay({ Сумма: '250' }), done: 'Вывод выполнен' },
  wallet_set_scheduled: {
    go: pay({ ...planned, 'Укажите время': '17:00' }, { asks: true }),
    done: 'Автоперевод создан',
  },
  wallet_set_periodic: {
    go: pay({ ...planned, 'Число выполнения платежа': '15 число каждого месяца' }),
    done: 'Автоперевод создан',
  },
  wallet_x2g_transfer: {
    async go(module) {
      await module.open('petition/wallet_x2g_transfer', charge);
      await confirm(module);
    },
    done: 'Платеж выполнен',
  },
  wallet_register_transfer: {
    owner: company,
    async go({ open, tap, sees }) {
      chooseFile('salaries.xml', await (await fetch(sample)).arrayBuffer());
      await open('cbr_pm/transfer_registry/import');
      await tap('Добавить файл');
      await tap('Загрузить реестр');
      await sees('Результат загрузки');
      await open('cbr_pm/transfer_registry/list');
      await tap(/Создан/);
      await tap(/^Направить/);
      await agree();
      await tap(/^Направить/);
    },
    done: 'Реестр распоряжений принят на обработку',
  },
  wallet_change_client_auth: {
    async go({ open, tap, enterCode, sees }) {
      const link = encodeURIComponent('https://qr.example/AS10000000000005');
      await open(`petition/wallet_change_client_auth/qr/${link}`, { channelForFinish: 'wallet_channel' });
      await agree();
      await tap('Подтверждаю');
      await enterCode();
      await sees('Введите второй код из двух');
      await enterCode();
    },
    done: 'Привязка счета оформлена',
  },
  wallet_agreement: {
    customerId: newcomerId,
    async go({ host, open, tap, sees, fill }) {
      serveLogin(host);
      await open('petition/wallet_agreement');
      await tap('Далее');
      await sees(/^Как открыть счет/);
      await tap('Далее');
      await touch(page.getByRole('dialog').last().getByRole('button', { name: 'Далее' }));
      await agree();
      await tap('Далее');
      await tap('Сгенерировать ключи');
      await fill({ Пароль: 'abc-12', 'Повторите пароль': 'abc-12' });
      await tap('Продолжить');
    },
    done: 'Счет цифрового рубля успешно открыт.',
  },
};

test('these tests cover every kind of payment', () => {
  expect(Object.keys(operations)).toEqual(expect.arrayContaining(Object.keys(payments)));
});

test.each(
  omissionStyles.flatMap((omittedFields) =>
    Object.entries(operations).map(([code, operation]) => ({ omittedFields, code, operation })),
  ),
)(
  '$code succeeds if optional fields of the bank’s replies are $omittedFields',
  async ({ omittedFields, code, operation }) => {
    const { owner = person, customerId, go, done } = operation;
    const module = await startModule({ owner: { ...owner, password: undefined }, customerId, omittedFields });
    await go(module, code);
    await module.sees(done);
    expect(module.hostCalls('errorToast')).toEqual([]);
  },
);
