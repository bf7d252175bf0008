// The first screen of the bank's app: the wallet's card, the customer's accounts and the payments.
import type { ComponentChildren } from 'preact';
import css from './bank_app.module.css';
import { card, cardPage, companyPayments, type Entry, personPayments, type Wallet } from './entries';
import { type Owner, owners } from './owners';

export type Account = { name: string; number: string; balance: number };

type Props = {
  owner: Owner;
  wallet: Wallet;
  accounts: readonly Account[];
  /** Whether the module's screen is shown over this one. */
  isCovered: boolean;
  open(entry: Entry): void;
  refresh(): void;
};

const rubles = new Intl.NumberFormat('ru-RU', { style: 'currency', currency: 'RUB' });

export function Home({ owner, wallet, accounts, isCovered, open, refresh }: Props): ComponentChildren {
  const { name, isCompany } = owners[owner];
  const entry = card.find(({ fits }) => fits(wallet)) as Entry;
  const isInUse = entry.page.startsWith('cbr_pm/details/');
  return (
    <div class={css.home} inert={isCovered}>
      <h1>{name}</h1>
      <button class={css.wallet} type="button" disabled={!entry.page} onClick={() => open(entry)}>
        <span>Счёт цифрового рубля</span>
        <b>{isInUse ? rubles.format(Number(wallet.balance)) : entry.title}</b>
      </button>
      <div class={css.links}>
        <button type="button" onClick={() => open(cardPage)}>
          {cardPage.title}
        </button>
        {isInUse && (
          <button type="button" onClick={refresh}>
            Обновить
          </button>
        )}
      </div>
      <h2>Счета</h2>
      {accounts.map(({ name, number, balance }) => (
        <div key={number} class={css.account}>
          <span>
            {name} ·· {number.slice(-4)}
          </span>
          <b>{rubles.format(balance)}</b>
        </div>
      ))}
      {isInUse && <h2>Платежи</h2>}
      {isInUse &&
        (isCompany ? companyPayments : personPayments).map((payment) => (
          <button key={payment.title} class={css.account} type="button" onClick={() => open(payment)}>
            {payment.title}
          </button>
        ))}
    </div>
  );
}
