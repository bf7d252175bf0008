// Tests a text against named rules, such as those for a new password.

/** A pattern that the text must contain, or a list of which it must contain at least `num`. */
export type RegExpRule =
  string | { readonly type: 'contain'; readonly num: number; readonly patterns: readonly string[] };

/** Tells for each rule whether the text passes. */
export function checkRegExps<Name extends string>(text: string, rules: Readonly<Record<Name, RegExpRule>>) {
  const results = Object.entries<RegExpRule>(rules).map(([name, rule]) => [name, passes(text, rule)]);
  return Object.fromEntries(results) as Record<Name, boolean>;
}

function passes(text: string, rule: RegExpRule): boolean {
  const { num, patterns } = typeof rule === 'string' ? { num: 1, patterns: [rule] } : rule;
  return patterns.filter((pattern) => new RegExp(pattern).test(text)).length >= num;
}
