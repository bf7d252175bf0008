// The search in the wallet's history: "150 перевод", "05.01.2026", "Иванов". It finds among the loaded operations.
import { dateToText } from '~/ravel_app/date_utils/date_format';
import { extractAmount } from '~/wallet/core/history/extract_amount';
import type { PaymentDto } from '~/wallet/core/history/wallet_history';

type Operations = readonly PaymentDto[];

/** Longer than any amount. */
const account = /(\d\s*){15}/;
/** What stands around an amount where pages show it, or people write it: a sign, and the currency. */
const aroundAmount = /(?<!\S)[-+−–]\s*(?=\d)|(?<=\d)\s*(₽|р(уб\p{L}*)?\.?)(?!\S)/giu;

/**
 * An amount, words from the names of the operations' types and, in what is left, a date or a text each narrow the list.
 * When nothing is left of it, words were meant as a text with all that stands beside them, and so was an account.
 */
export function filterOperation(
  typeNames: Readonly<Record<string, string>>,
  operations: Operations,
  entered: string,
): Operations {
  // Messengers put invisible signs around what is copied.
  const search = entered.replace(/\p{Cf}/gu, '').trim();
  if (!search) return operations;
  const { amount, rest } = extractAmount(search.replace(aroundAmount, '').trim());
  const withAmount = amount === undefined ? operations : operations.filter(hasAmount(amount));
  const words = plain(rest).split(/[|\s]+/);
  const names = Object.entries(typeNames).map(([code, name]) => ({ code, name: plain(name) }));
  const ofType = words.filter((word) => word && names.some(({ name }) => name.includes(word)));
  const codes = names.filter(({ name }) => ofType.some((word) => name.includes(word))).map(({ code }) => code);
  const withType = codes.length
    ? withAmount.filter(({ operationType = '' }) => codes.includes(operationType))
    : withAmount;
  const found = withDateOrText(withType, words.filter((word) => !ofType.includes(word)).join(' '));
  if (found.length > 0) return found;
  if (/[^\d\s.,]/.test(search)) return withText(operations, search);
  // Pages show an account in groups.
  return account.test(search) ? withText(operations, search.replace(/\s/g, '')) : found;
}

/** Whole rubles stand for all amounts that round to them, and "150.5" for those that begin so. */
function hasAmount(wanted: number) {
  return ({ amount }: PaymentDto): boolean => {
    const size = Math.abs(amount);
    return Number.isInteger(wanted) ? Math.round(size) === wanted : String(size).startsWith(String(wanted));
  };
}

function withDateOrText(operations: Operations, text: string): Operations {
  const date = dateToText.parse(text.trim());
  if (!date) return withText(operations, text);
  const day = dateToText.format(date);
  return operations.filter(({ dateTime }) => dateTime && dateToText.format(dateTime) === day);
}

function withText(operations: Operations, text: string): Operations {
  const wanted = plain(text.trim());
  return operations.filter(({ purpose, counterpartyName, operationId, counterpartyAccount }) =>
    [purpose, counterpartyName, operationId, counterpartyAccount].some((field = '') => plain(field).includes(wanted)),
  );
}

/** Few people write "ё" in a name that has it. */
const plain = (text: string) => text.toLowerCase().replaceAll('ё', 'е');
