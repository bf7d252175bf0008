import { expect, test } from 'vitest';
import { builtInKinds, phoneCombinedInputFormatter, roundedTimeInputFormatter } from '~/ravel_app/controls/masks/input_kinds';
import { FormControl } from '~/ravel_app/forms/form_control';
import { mount } from '~standin/driver/mount';
import { UiInput } from './ui_input';
test('x', async () => {
  const kinds = [...builtInKinds, roundedTimeInputFormatter, phoneCombinedInputFormatter('walletId')];
  for (const kind of kinds) for (const maxLength of [undefined, 9]) {
    const control = new FormControl<unknown>();
    const input = mount(<UiInput type={kind.key} theme={{ formatters: [kind] }} control={control} maxLength={maxLength} />).querySelector('input, textarea') as HTMLInputElement;
    input.focus();
    let seen = new Set<string>();
    for (let i = 0; i < 1500; i++) {
      const r = Math.random();
      const n = input.value.length;
      if (r < 0.3) { const a = Math.floor(Math.random() * (n + 1)), b = Math.floor(Math.random() * (n + 1)); input.setSelectionRange(Math.min(a, b), r < 0.1 ? Math.max(a, b) : Math.min(a, b)); }
      const before = input.value;
      const keys = '0123456789., +-ab8';
      const text = Array.from({ length: Math.random() < 0.1 ? 12 : 1 }, () => keys[Math.floor(Math.random() * keys.length)]).join('');
      if (r > 0.75) document.execCommand('delete'); else if (r > 0.65) document.execCommand('forwardDelete'); else document.execCommand('insertText', false, text);
      seen.add(input.value);
      const want = kind.strToValue(input.value);
      if (control.value !== want && !(control.value === undefined && input.value === '')) throw new Error(`${kind.key} ${before} ${text} -> ${input.value} = ${control.value}`);
      // a value written by a page comes back the same
      if (i % 50 === 0 && control.value !== undefined && control.value !== '') {
        const v = control.value;
        const c2 = new FormControl<unknown>(v);
        const i2 = mount(<UiInput type={kind.key} theme={{ formatters: [kind] }} control={c2} />).querySelector('input, textarea') as HTMLInputElement;
        if (c2.value !== v) console.log(`${kind.key}: ${JSON.stringify(v)} written again -> ${JSON.stringify(c2.value)} (${i2.value})`);
      }
    }
    console.log(kind.key, maxLength, seen.size);
  }
  expect(1).toBe(1);
}, 120000);
