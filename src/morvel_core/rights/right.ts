// The rule language of rights: what is switched on, which products a page offers, and in which order.

/** What must hold, by name. A name with several values holds when one of them does. */
export type Rules = ReadonlyMap<string, boolean | Rules>;

export type Right = { readonly include: Rules; readonly exclude: Rules; readonly order: Rules };

/** The rules of a right as the configuration has them; a bare list holds those to include. */
export type RightSource = readonly string[] | { readonly [Part in keyof Right]?: readonly string[] };

export function readRight(source: RightSource): Right {
  const { include, exclude, order } = 'length' in source ? { include: source.map(String) } : source;
  return { include: parseRules(include), exclude: parseRules(exclude), order: parseRules(order) };
}

/** Reads "account", "!positiveBalance", "allowOutPayments: false" and "type: metal, !bonus". */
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

/** Whether the right is switched on or off as a whole, whatever its other rules say. */
export function isSwitched({ include }: Right): boolean | undefined {
  if (include.has('disable')) return false;
  return include.has('enabled') || undefined;
}
