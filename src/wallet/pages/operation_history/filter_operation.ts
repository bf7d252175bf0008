// The search in the wallet's history, for example "150 перевод", "05.01.2026" or "Иванов". It only searches the
// operations that are loaded.
import { dateToText } from '~/ravel_app/date_utils/date_format';
import { extractAmount } from '~/wallet/core/history/extract_amount';
import type { PaymentDto } from '~/wallet/core/history/wallet_history';

type Operations = readonly PaymentDto[];

/** Matches account numbers, which have more digits than any amount. */
const account = /(\d\s*){15}/;
/** Matches the sign before an amount and the currency after it, both as pages show them and as customers type them. */
const aroundAmount = /(?<!\S)[-+−–]\s*(?=\d)|(?<=\d)\s*(₽|р(уб\p{L}*)?\.?)(?!\S)/giu;

/**
 * Returns the operations that match the search. The search can combine an amount, words from the names of operation
 * types, and a date or another text. If no operation matches all of these parts, looks for the whole search as one
 * text, unless the search is only an amount or a date.
 */
export function filterOperation(
  typeNames: Readonly<Record<string, string>>,
  operations: Operations,
  entered: string,
): Operations {
  // Text copied from a messenger can contain invisible formatting characters.
  const search = entered.replace(/\p{Cf}/gu, '').trim();
  if (!search) return operations;
  const { amount, rest } = extractAmount(search.replace(aroundAmount, '').trim());
  const withAmount = amount === undefined ? operations : operations.filter(hasAmount(amount));
  const words = normalize(rest).split(/[|\s]+/);
  const names = Object.entries(typeNames).map(([code, name]) => ({ code, name: normalize(name) }));
  const typeWords = words.filter((word) => word && names.some(({ name }) => name.includes(word)));
  const codes = names.filter(({ name }) => typeWords.some((word) => name.includes(word))).map(({ code }) => code);
  const withType = codes.length
    ? withAmount.filter(({ operationType = '' }) => codes.includes(operationType))
    : withAmount;
  const found = withDateOrText(withType, words.filter((word) => !typeWords.includes(word)).join(' '));
  if (found.length > 0) return found;
  if (/[^\d\s.,]/.test(search)) return withText(operations, search);
  // Pages show account numbers with spaces, so a copied number contains spaces. The data doesn't.
  return account.test(search) ? withText(operations, search.replace(/\s/g, '')) : found;
}

/**
 * Returns a function that checks an operation's amount. A whole number matches every amount that rounds to this number.
 * A number such as 150.5 matches every amount that begins with the same digits.
 */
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
  const wanted = normalize(text.trim());
  return operations.filter(({ purpose, counterpartyName, operationId, counterpartyAccount }) =>
    [purpose, counterpartyName, operationId, counterpartyAccount].some((field = '') =>
      normalize(field).includes(wanted),
    ),
  );
}

/** Replaces "ё" with "е", because most people don't type "ё". */
const normalize = (text: string) => text.toLowerCase().replaceAll('ё', 'е');
