// Filters and sorts products by the rules of a right. A right is a named entry in the configuration that says, among
// other things, which products a page offers and in which order.
import { isSwitched, type Right, type Rules } from '~/morvel_core/rights/right';
import { logFailure } from '~/toolkit/log_failure';
import type { Product } from './product';
import { productChecks } from './product_checks';

/**
 * Returns whether at least one of the rules holds for the product. If `property` is given, the rules are the accepted
 * values of this property.
 */
type Matcher = (rules: Rules, property?: string) => boolean;

/**
 * Returns whether a page may offer the product according to this right. `all` are all of the customer's products,
 * because some rules look for related ones.
 */
export function isOffered(right: Right, product: Product, all: readonly Product[]): boolean {
  const { include, exclude } = right;
  const matches = matcher(product, all);
  return isSwitched(right) ?? ((include.size === 0 || matches(include)) && !matches(exclude));
}

/** Returns the products sorted by the rules. Products that rank equally keep their order. */
export function sortByRules(order: Rules, products: readonly Product[], all: readonly Product[]): Product[] {
  return products
    .map((product) => ({ product, ranks: ranks(order, matcher(product, all)) }))
    .sort((a, b) => compare(a.ranks, b.ranks))
    .map(({ product }) => product);
}

/** Returns the product's rank for each rule: the position of the first value that matches the product. */
function ranks(order: Rules, matches: Matcher): number[] {
  return [...order].map(([name, wanted]) => {
    if (typeof wanted === 'boolean') return matches(new Map([[name, wanted]])) ? 0 : 1;
    const position = [...wanted].findIndex((value) => matches(new Map([value]), name));
    return position < 0 ? wanted.size : position;
  });
}

/** Compares two products by their ranks. The first difference decides. */
function compare(first: readonly number[], second: readonly number[]): number {
  return first.map((rank, index) => rank - (second[index] ?? 0)).find(Boolean) ?? 0;
}

function matcher(product: Product, products: readonly Product[]): Matcher {
  const attributes = 'attributes' in product ? product.attributes : [];
  const properties = new Map<string, unknown>([...Object.entries(product), ...attributes]);

  /**
   * Returns whether a single rule holds for the product. `wanted` is false for a rule with "!" or ": false". `name` is
   * one of these:
   *
   * - a regular expression for the product's number
   * - one of the accepted values of `property`, if `property` is given
   * - otherwise the name of a check or a property
   */
  function holds(name: string, wanted: boolean, property?: string): boolean {
    if (isFound(name, product.number ?? '')) return wanted;
    const check = property === undefined ? productChecks.get(name) : undefined;
    if (check) return check(product, products) === wanted;
    const value = properties.get(property ?? name) ?? null;
    const isEqual =
      (/\(.*\)|\[.*\]/.test(name) && isFound(name, String(value))) ||
      String(property === undefined ? wanted : name).toLowerCase() === String(value).toLowerCase();
    // If `wanted` is false, as in the rule "state: !open", the rule holds when the values differ or the product has no
    // value. Don't negate the result for Boolean values, because they were compared with `wanted` itself:
    // "allowOutPayments: false" holds if the values are equal.
    return wanted || typeof value === 'boolean' ? isEqual : !isEqual;
  }

  const matches: Matcher = (rules, property) =>
    [...rules].some(([name, wanted]) =>
      typeof wanted === 'boolean' ? holds(name, wanted, property) : matches(wanted, name),
    );
  return matches;
}

function isFound(pattern: string, text: string): boolean {
  try {
    return new RegExp(pattern).test(text);
  } catch (error) {
    logFailure('Ошибка фильтрации продукта', error);
    return false;
  }
}
