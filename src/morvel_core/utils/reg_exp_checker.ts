// Checks a text against named rules, such as those for a new password.

type Pattern = string | RegExp;

/** A pattern that the text must match, or a list of patterns of which it must match at least `num`. */
type RegExpRule = Pattern | { readonly type: 'contain'; readonly num: number; readonly patterns: readonly Pattern[] };

/** Returns for each rule whether the text complies with it. */
export function checkRegExps<Name extends string>(text: string, rules: Readonly<Record<Name, RegExpRule>>) {
  const results = Object.entries<RegExpRule>(rules).map(([name, rule]) => [name, passes(text, rule)]);
  return Object.fromEntries(results) as Record<Name, boolean>;
}

function passes(text: string, rule: RegExpRule): boolean {
  const { num, patterns } = typeof rule === 'object' && 'type' in rule ? rule : { num: 1, patterns: [rule] };
  return patterns.filter((pattern) => new RegExp(pattern).test(text)).length >= num;
}
