// The ways in which a customer can confirm a document, such as a code from an SMS. The bank chooses which one is used.
import type { ComponentType } from 'preact';
import { serviceKey } from '~/ravel_app/injector/provider';
import { cssValue, defineTheme } from '~/ravel_app/themes/define_theme';
import type { Confirmation } from './confirmation';

/** Props of the component with which the customer confirms. The component fills the dialog. */
export type ProviderProps = {
  readonly confirmation: Confirmation;
  cancel(): void;
  /** Label of the code input, in place of the standard one. */
  readonly codeLabel?: string | undefined;
  /** Whether to show a title above the buttons if no code is needed. */
  readonly showTitle?: boolean | undefined;
  /** If no code is needed, requires a tap even if the application's settings say to confirm automatically. */
  readonly disableAutoConfirm?: boolean | undefined;
};

export type SignProvider = {
  /**
   * The bank's name for this way to confirm. The type "error" is for a provider that is shown if the confirmation can't
   * start.
   */
  readonly type: string;
  readonly builder: ComponentType<ProviderProps>;
};

/**
 * Lets an application add a way to confirm, or replace one:
 * `provide(SignProviderBuilder, () => ({ type: 'push', builder: PushProvider }), { multi: true })`
 */
export const SignProviderBuilder = serviceKey<SignProvider>('SignProviderBuilder');

export const SignProviderTheme = defineTheme('SignProviderTheme', {
  progressColor: cssValue('var(--app-secondary-text-color)'),
  errorColor: cssValue('var(--app-error-color)'),
});
