// The ways in which a customer can confirm a document. The bank names the one it wants.
import type { ComponentType } from 'preact';
import { serviceKey } from '~/ravel_app/injector/provider';
import { cssValue, defineTheme } from '~/ravel_app/themes/define_theme';
import type { Confirmation } from './confirmation';

/** For the part of the dialog in which the customer confirms. */
export type ProviderProps = {
  readonly confirmation: Confirmation;
  cancel(): void;
  /** Asks for the code in place of the usual words. */
  readonly codeLabel?: string | undefined;
  /** Where no code is needed, a title says so. */
  readonly showTitle?: boolean | undefined;
  /** There the customer always confirms with a tap. */
  readonly disableAutoConfirm?: boolean | undefined;
};

export type SignProvider = {
  /** The bank's name for it; "error" is shown when the bank refuses to begin. */
  readonly type: string;
  readonly builder: ComponentType<ProviderProps>;
};

/**
 * An application adds a way to confirm, or replaces one:
 * `provide(SignProviderBuilder, () => ({ type: 'push', builder: PushProvider }), { multi: true })`
 */
export const SignProviderBuilder = serviceKey<SignProvider>('SignProviderBuilder');

export const SignProviderTheme = defineTheme('SignProviderTheme', {
  progressColor: cssValue('var(--app-secondary-text-color)'),
  errorColor: cssValue('var(--app-error-color)'),
});
