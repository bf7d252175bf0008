// What a new password must hold. The setting "ovant.internal_user.password" switches single rules off.
import { checkRegExps } from '~/morvel_core/utils/reg_exp_checker';
import { isTable } from '~/ravel_app/localization/merge_deep';

const rules = {
  special: /[`~!@"#№$;%^:&?*()\-_=+[\]{}|/\\<>]/,
  digit: /[0-9]/,
  letter: /[A-Za-z]/,
  length: /^.{6,}$/,
};

/** The rules that the password breaks, by their names. */
export function brokenRules(password: string, setting: unknown): string[] {
  const isOff = (name: string) => isTable(setting) && setting[name] === false;
  return Object.entries(checkRegExps(password, rules)).flatMap(([name, passes]) => (passes || isOff(name) ? [] : name));
}
