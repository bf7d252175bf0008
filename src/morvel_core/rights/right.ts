// The rule language of rights. A right says whether a feature is switched on, which products a page offers, and in
// which order.

/**
 * Rules by name. For a check or a flag, the value is the required result. For a property, it contains the accepted
 * values.
 */
export type Rules = ReadonlyMap<string, boolean | Rules>;

export type Right = { readonly include: Rules; readonly exclude: Rules; readonly order: Rules };

/** A right as it is written in the configuration. A plain list contains the rules to include. */
export type RightSource = readonly string[] | { readonly [Part in keyof Right]?: readonly string[] };

export function readRight(source: RightSource): Right {
  const { include, exclude, order } = 'length' in source ? { include: source.map(String) } : source;
  return { include: parseRules(include), exclude: parseRules(exclude), order: parseRules(order) };
}

/** Parses rules such as "account", "!positiveBalance", "allowOutPayments: false" and "type: metal, !bonus". */
export function parseRules(rules: readonly string[] = []): Rules {
  return new Map(
    rules.map((rule) => {
      const [name = '', values] = rule.split(':');
      return [name.replace('!', ''), values === undefined ? !name.startsWith('!') : parseValues(values)];
    }),
  );
}

function parseValues(text: string): boolean | Rules {
  const values = text.replaceAll(' ', '');
  return values === 'true' || values === 'false' ? values === 'true' : parseRules(values.split(','));
}

/** Returns whether the right is switched on or off as a whole, or undefined if its other rules decide. */
export function isSwitched({ include }: Right): boolean | undefined {
  if (include.has('disable')) return false;
  return include.has('enabled') || undefined;
}
