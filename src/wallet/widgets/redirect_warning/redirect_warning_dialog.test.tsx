// The text of a warning sheet, and the value that it returns when it closes.
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { FormError } from '~/ravel_app/forms/form_error';
import { dictionary } from '~/toolkit/dictionary';
import { startPages } from '~/wallet/widgets/pages.fixture';
import { settled } from '~standin/driver/mount';
import { touch } from '~standin/driver/tapping';
import { RedirectWarningDialog } from './redirect_warning_dialog';

const failure = new FormError({ code: 'registration_error', message: 'Сервис <b>недоступен</b>' });

test.each([
  [{}, 'Обратите внимание!Ознакомлен'],
  [{ formError: failure, allowMessage: true }, 'Внимание!Сервис <b>недоступен</b>Назад'],
  [{ formError: failure }, 'Внимание!Назад'],
  [{ formError: new FormError({ code: 'nginx', message: '502' }), allowMessage: true }, /^Внимание!Произошла ошибка/],
])('a sheet opened with %o shows the matching text, and only a tap on its button returns true', async (args, text) => {
  const { root, navigator } = await startPages({ warning: <RedirectWarningDialog textKey="warning_dialog" /> }, [
    'page',
  ]);
  const left = navigator.pushNamed('warning', dictionary(args));
  await settled();
  expect(root.textContent).toMatch(text);
  navigator.pop();
  expect(await left).toBeUndefined();
  const pressed = navigator.pushNamed('warning', dictionary(args));
  await settled();
  await touch(page.getByRole('button').last());
  expect(await pressed).toBe(true);
});
