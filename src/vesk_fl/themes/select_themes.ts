// The bank's look of selects and of the wallet's picture.
import { ProductImageTheme } from '~/morvel_controls/product_image/product_image_theme';
import { UiSelectTheme } from '~/ravel_app/controls/ui_select/ui_select_theme';

const border = 'var(--app-border-color)';
const error = 'var(--app-error-color)';
const grey = 'var(--app-secondary-text-color)';

export const selectThemes = [
  UiSelectTheme.with({
    lineColor: border,
    focusLineColor: border,
    valueColor: 'var(--app-text-color)',
    placeholderColor: grey,
    iconColor: grey,
    fontSize: 17,
  }),
  UiSelectTheme.with({ key: 'error', lineColor: error, focusLineColor: error }),
  ProductImageTheme.with({
    key: 'cbrpm',
    icon: 'digital_ruble',
    iconSize: 24,
    iconColor: '#fff',
    backgroundColor: 'var(--app-warning-icon-color)',
    borderRadius: 8,
    padding: '0',
  }),
];
