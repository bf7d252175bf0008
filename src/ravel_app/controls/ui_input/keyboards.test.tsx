// Whichever keyboard enters a number in place of another one, the form has the same.
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  type InputKind,
  phoneCombinedInputFormatter,
  roundedTimeInputFormatter,
} from '~/ravel_app/controls/masks/input_kinds';
import { FormControl } from '~/ravel_app/forms/form_control';
import { mount } from '~standin/driver/mount';
import { commit, compose, takeUpWord } from '~standin/driver/thumbs';
import { UiInput } from './ui_input';

const formatters = [roundedTimeInputFormatter, phoneCombinedInputFormatter('account')];
type Field = HTMLInputElement | HTMLTextAreaElement;

/** Goes on with a word character by character; "<" takes the last one back. */
async function composeOn(word: string, text: string): Promise<void> {
  let now = word;
  for (const character of text) {
    now = character === '<' ? now.slice(0, -1) : now + character;
    await compose(now);
  }
}
const press = (text: string) => userEvent.keyboard(text.replaceAll('<', '{Backspace}'));

const keyboards: Record<string, (text: string, field: Field) => Promise<unknown>> = {
  'presses keys': press,
  'writes each character': async (text) => {
    for (const character of text) await (character === '<' ? press('<') : commit(character));
  },
  'composes a word': (text) => composeOn('', text),
  // None where something is selected, as a "0" is that says there is no number.
  'takes up the word before the caret': (text, field) =>
    composeOn(field.selectionStart === field.selectionEnd ? takeUpWord(field) : '', text),
  'completes the word half way': async (text) => {
    const begun = text.slice(0, text.length / 2).replace(/<.*/, '');
    await composeOn('', begun);
    await commit(begun);
    await composeOn('', text.slice(begun.length));
  },
};

const entries: [InputKind, maxLength: number, old: unknown[], typed: Record<string, unknown>][] = [
  [
    'amount',
    18,
    [undefined, 15, 1500, 1234.56],
    { '7': 7, '700': 700, '700,5': 700.5, '700<5': 705, '70,59<': 70.5, '1234567.89': 1234567.89 },
  ],
  [
    'phone',
    18,
    [undefined, '79031234567'],
    { '9051112233': '79051112233', '89051112233': '79051112233', '9051112234<3': '79051112233' },
  ],
  [
    'stringInteger',
    12,
    [undefined, '0', '7700000030', '770000003012'],
    { '7700000050': '7700000050', '7700000051<0': '7700000050' },
  ],
  ['accountNumber', 24, [undefined, '40901810000000001001'], { '40901810000000004004': '40901810000000004004' }],
  ['time', 5, [undefined, '10:00'], { '1730': '17:30' }],
  ['roundedTime', 5, [undefined, '10:00'], { '17': '17:' }],
  [
    'walletPhoneAndAccount',
    70,
    [undefined, '79031234567', '40901810000000001001'],
    { '9051112233': '+79051112233', '40901810000000004004': '40901810000000004004' },
  ],
  ['date', 10, [undefined, '05.01.2027'], { '28032027': '28.03.2027' }],
  ['stringInteger', 9, [undefined, '0', '770001001'], { '044525000': '044525000' }],
];

test.each(Object.keys(keyboards))('a keyboard that %s', async (name) => {
  const wrong: unknown[] = [];
  for (const [type, maxLength, olds, typed] of entries) {
    for (const old of olds) {
      for (const [text, meant] of Object.entries(typed)) {
        const control = new FormControl<unknown>(old);
        const root = mount(<UiInput control={control} type={type} maxLength={maxLength} theme={{ formatters }} />);
        const field = root.querySelector('input, textarea') as Field;
        await userEvent.click(field);
        await keyboards[name]?.(text, field);
        const seen = control.value;
        field.blur();
        if (seen !== meant || control.value !== meant) wrong.push([type, old, text, seen, control.value]);
        root.remove();
      }
    }
  }
  expect(wrong).toEqual([]);
});
