// Another shell can have its own controls, ways to confirm, host calls and themes, without any change to the layers
// below.
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { type HostCall, NativeService } from '~/morvel_core/native_service';
import { type ProviderProps, SignProviderBuilder } from '~/morvel_widgets/confirm_doc/sign_provider';
import { replaceElement } from '~/ravel_app/app/replaceable';
import type { UiButtonTheme } from '~/ravel_app/controls/ui_button/ui_button_theme';
import type { UiInput } from '~/ravel_app/controls/ui_input/ui_input';
import type { FormControl } from '~/ravel_app/forms/form_control';
import { provide } from '~/ravel_app/injector/provider';
import { themeEntry } from '~/ravel_app/themes/define_theme';
import { Bank } from '~standin/bank/bank';
import { startModule } from '~standin/driver/module';
import { addSamplePetition, samplePetitionTypes } from '~standin/sample/sample_petition';
import { TolmoNativeService } from './native/tolmo_native_service';
import { providers } from './providers';
import { TolmoApp } from './tolmo_app';

addSamplePetition();

const rings: unknown[] = [];

class CustomHost extends TolmoNativeService {
  protected override initChannelsAndHandlers(): void {
    super.initChannelsAndHandlers();
    this.handlers.set('ring', ({ args }: HostCall) => rings.push(args?.times));
  }
}

const CustomInput = ({ control }: { control: FormControl<unknown> }) => (
  <input aria-label="Своё поле" onInput={({ currentTarget }) => control.setValue(currentTarget.value)} />
);
const FingerprintProvider = ({ confirmation }: ProviderProps) => (
  <button type="button" onClick={() => confirmation.sign('')}>
    Приложить палец
  </button>
);

const green = themeEntry<typeof UiButtonTheme>('UiButtonTheme', { backgroundColor: 'rgb(0, 128, 0)' });

class CustomShell extends TolmoApp {
  override providers = () => [
    ...providers(this.props.port, this.device),
    provide(NativeService, () => new CustomHost(this.props.port, this.device)),
    replaceElement<typeof UiInput>('UiInput', CustomInput),
    provide(SignProviderBuilder, () => ({ type: 'none', builder: FingerprintProvider }), { multi: true }),
  ];

  override readonly themes = [{ modeName: 'light', buildThemes: () => [], loadThemes: async () => [green] }];
}

test('a shell can replace controls, ways to confirm and themes, and handle more calls from the host', async () => {
  const bank = new Bank({ petitionTypes: samplePetitionTypes });
  const { open, call, fill, tap, sees } = await startModule({ bank, App: CustomShell });
  await call('ring', { args: { times: 2 } });
  expect(rings).toEqual([2]);
  await open('petition/sample_tap');
  await fill({ 'Своё поле': 'Привет' });
  await expect.element(page.getByRole('button', { name: 'Далее' })).toHaveStyle({ backgroundColor: 'rgb(0, 128, 0)' });
  await tap('Далее');
  await tap('Подписать');
  await tap('Приложить палец');
  await sees('Заявка подписана');
  expect(bank.signed('sample_tap')).toHaveLength(1);
});
