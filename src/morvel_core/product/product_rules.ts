// Tests and sorts products by the rules of rights.
import { isSwitched, type Right, type Rules } from '~/morvel_core/rights/right';
import { logFailure } from '~/toolkit/log_failure';
import type { Product } from './product';
import { productChecks } from './product_checks';

/** Whether one of the rules holds for the product; with a property, whether it has one of the values. */
type Matcher = (rules: Rules, property?: string) => boolean;

/** Whether the right lets a page offer the product. `all` are the customer's products, among which some rules look. */
export function isOffered(right: Right, product: Product, all: readonly Product[]): boolean {
  const { include, exclude } = right;
  const matches = matcher(product, all);
  return isSwitched(right) ?? ((include.size === 0 || matches(include)) && !matches(exclude));
}

/** The products in this order; those that it doesn't tell apart stay as they are. */
export function sortByRules(order: Rules, products: readonly Product[], all: readonly Product[]): Product[] {
  return products
    .map((product) => ({ product, ranks: ranks(order, matcher(product, all)) }))
    .sort((a, b) => compare(a.ranks, b.ranks))
    .map(({ product }) => product);
}

/** For each rule of the order, the place of the value that the product has. */
function ranks(order: Rules, matches: Matcher): number[] {
  return [...order].map(([name, wanted]) => {
    if (typeof wanted === 'boolean') return matches(new Map([[name, wanted]])) ? 0 : 1;
    const place = [...wanted].findIndex((value) => matches(new Map([value]), name));
    return place < 0 ? wanted.size : place;
  });
}

/** The first difference decides. */
function compare(first: readonly number[], second: readonly number[]): number {
  return first.map((rank, index) => rank - (second[index] ?? 0)).find(Boolean) ?? 0;
}

function matcher(product: Product, products: readonly Product[]): Matcher {
  const attributes = 'attributes' in product ? product.attributes : [];
  const properties = new Map<string, unknown>([...Object.entries(product), ...attributes]);

  /** `name` is a check, a property or a value of the given one; any of them may also be a pattern for the number. */
  function holds(name: string, wanted: boolean, property?: string): boolean {
    if (isFound(name, product.number ?? '')) return wanted;
    const check = property === undefined ? productChecks.get(name) : undefined;
    if (check) return check(product, products) === wanted;
    const value = properties.get(property ?? name) ?? null;
    const isEqual =
      (/\(.*\)|\[.*\]/.test(name) && isFound(name, String(value))) ||
      String(property === undefined ? wanted : name).toLowerCase() === String(value).toLowerCase();
    // A "!" is part of the comparison with a flag, and turns every other one round.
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
