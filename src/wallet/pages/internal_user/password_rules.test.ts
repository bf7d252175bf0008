import { expect, test } from 'vitest';
import { brokenRules } from './password_rules';

test.each<[password: string, setting: unknown, broken: string[]]>([
  ['a1!bcd', undefined, []],
  ['abcdef', undefined, ['special', 'digit']],
  ['№1ab', 'no table', ['length']],
  ['', { digit: true }, ['special', 'digit', 'letter', 'length']],
  ['ab12', { special: false, length: false }, []],
  ['пароль1-', {}, ['letter']],
])('finds the rules that the password "%s" breaks with the setting %o', (password, setting, broken) => {
  expect(brokenRules(password, setting)).toEqual(broken);
});
