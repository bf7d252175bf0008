// Past payments and notifications of a customer, for tests and for development.
import type { Bank } from './bank';
import { notify } from './notifications';
import { addSigned } from './petitions';

interface PastPayment {
  type: string;
  /** In rubles. Negative if the customer has paid. */
  amount: number;
  at: Date;
  purpose?: string;
}

/** Adds a past payment to the history, without changing the balance. */
export function addPayment(bank: Bank, walletId: string, { type, amount, at, purpose }: PastPayment): void {
  const own = bank.wallet(walletId);
  const isExchange = type === 'wallet_replenishment' || type === 'wallet_sell';
  const other = isExchange ? undefined : bank.state.wallets.find((wallet) => wallet !== own);
  const [payer, payee] = amount < 0 ? [own, other] : [other, own];
  const fields = {
    amount: Math.abs(amount),
    purpose,
    walletId: payer?.customer.walletId,
    payeeWalletId: payee?.customer.walletId,
  };
  addSigned(bank.state, (payer ?? own).customer, type, fields, at);
}

/** Adds a payment for every other day of the last 60 days, and a notification for each incoming one. */
export function seedHistory(bank: Bank, walletId: string): void {
  const payments = [
    { type: 'wallet_replenishment', amount: 1650.5 },
    { type: 'wallet_b2b_transfer', amount: -1250.5, purpose: 'Оплата по счету 17' },
    { type: 'wallet_b2b_transfer', amount: 300, purpose: 'Возврат по договору' },
    { type: 'wallet_sell', amount: -700 },
  ];
  for (let days = 60; days > 0; days -= 2) {
    const payment = payments[(days / 2) % payments.length];
    if (!payment) continue;
    const at = new Date(Date.now() - days * 24 * 60 * 60 * 1000);
    addPayment(bank, walletId, { ...payment, at });
    const message = `Поступило ${payment.amount} ₽.`;
    if (payment.amount > 0) notify(bank.state, bank.wallet(walletId).customer, 'Поступление средств', message, at);
  }
}
