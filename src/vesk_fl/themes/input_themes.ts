// The bank's look of text inputs, labels, error texts and the code input.
import { h } from 'preact';
import { UiErrorsTheme } from '~/ravel_app/controls/ui_errors/ui_errors_theme';
import { UiInputTheme } from '~/ravel_app/controls/ui_input/ui_input_theme';
import { UiLabelTheme } from '~/ravel_app/controls/ui_label/ui_label_theme';
import { UiPinInputTheme } from '~/ravel_app/controls/ui_pin_input/ui_pin_input_theme';
import { Icon } from '~/ravel_app/icons/icon';

const text = 'var(--app-text-color)';
const grey = 'var(--app-secondary-text-color)';
const border = 'var(--app-border-color)';
const error = 'var(--app-error-color)';
const lightFill = 'var(--app-surface-color)';

export const inputThemes = [
  UiInputTheme.with({
    textColor: text,
    borderColor: border,
    focusedBorderColor: border,
    placeholderType: 'static',
    contentPadding: '4px 0 8px',
    fontSize: 17,
  }),
  UiInputTheme.with({ key: 'error', borderColor: error, focusedBorderColor: error }),
  UiInputTheme.with({ key: 'amount_input', placeholderColor: text, suffix: h(Icon, { name: 'ruble', size: 12 }) }),
  UiInputTheme.with({
    key: 'find',
    height: 48,
    fillColor: lightFill,
    borderColor: lightFill,
    focusedBorderColor: lightFill,
    borderWidth: '1px',
    borderRadius: '2px',
    placeholderColor: grey,
    cursorColor: grey,
    contentPadding: '0 0 0 16px',
    suffix: h('span', { style: { margin: '0 8px' } }, h(Icon, { name: 'search' })),
  }),
  UiErrorsTheme.with({ key: 'center_error', color: error, textAlign: 'center' }),
  UiErrorsTheme.with({ color: error }),
  UiLabelTheme.with({ fontWeight: 400 }),
  UiLabelTheme.with({ key: 'editViewHintLabel', fontWeight: 400, color: grey, fontSize: 13 }),
  UiPinInputTheme.with({ cursorColor: text }),
];
