// The rule language of rights. A right is a named entry in the configuration, such as "wallet_sell/accountTo". It says
// whether a feature is switched on, or which products a page offers and in which order.

/**
 * Rules by name. "!positiveBalance" is stored under "positiveBalance" with the value false, which is the result that
 * this check must have. "type: metal, bonus" is stored under "type" with a map of the accepted values.
 */
export type Rules = ReadonlyMap<string, boolean | Rules>;

export type Right = { readonly include: Rules; readonly exclude: Rules; readonly order: Rules };

/** A right as it is written in the configuration. A plain list is short for an object that has only `include`. */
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

/**
 * Returns false for a right with the rule "disable", and true for one with the rule "enabled". Otherwise returns
 * undefined, because the other rules decide.
 */
export function isSwitched({ include }: Right): boolean | undefined {
  if (include.has('disable')) return false;
  return include.has('enabled') || undefined;
}
