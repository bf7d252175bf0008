// The rules for a new password. The setting "ovant.internal_user.password" can turn off individual rules.
import { isJsonObject } from '~/host/json';
import { checkRegExps } from '~/morvel_core/utils/reg_exp_checker';

const rules = {
  special: /[`~!@"#№$;%^:&?*()\-_=+[\]{}|/\\<>]/,
  digit: /[0-9]/,
  letter: /[A-Za-z]/,
  length: /^.{6,}$/,
};
export type Rule = keyof typeof rules;

/** Returns the active rules, each with whether the password meets it. */
export function checkRules(password: string, setting: unknown): Map<Rule, boolean> {
  const isOff = (name: string) => isJsonObject(setting) && setting[name] === false;
  const results = Object.entries(checkRegExps(password, rules)) as [Rule, boolean][];
  return new Map(results.filter(([name]) => !isOff(name)));
}

/** Returns the active rules that the password breaks. */
export function brokenRules(password: string, setting: unknown): Rule[] {
  return [...checkRules(password, setting)].flatMap(([name, isMet]) => (isMet ? [] : name));
}
