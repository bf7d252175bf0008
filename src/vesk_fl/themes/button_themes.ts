// The bank's look of buttons, toggles, tabs and amounts.
import { UiAmountTheme } from '~/ravel_app/controls/ui_amount/ui_amount_theme';
import { UiButtonTheme } from '~/ravel_app/controls/ui_button/ui_button_theme';
import { UiButtonsTheme } from '~/ravel_app/controls/ui_button/ui_buttons_theme';
import { UiTextButtonTheme } from '~/ravel_app/controls/ui_button/ui_text_button_theme';
import { UiCheckboxTheme } from '~/ravel_app/controls/ui_checkbox/ui_checkbox_theme';
import { UiTabsTheme } from '~/ravel_app/controls/ui_tabs/ui_tabs_theme';

export const buttonThemes = [
  UiButtonTheme.with({
    textColor: 'var(--app-on-primary-color)',
    backgroundColor: 'var(--app-primary-color)',
    borderRadius: 6,
    width: '100%',
    height: 48,
    textSize: 15,
    titleWeight: 500,
  }),
  UiButtonTheme.with({ key: 'readOnly', backgroundColor: '#f9cede' }),
  UiButtonTheme.with({
    key: 'light',
    textColor: 'var(--app-text-color)',
    backgroundColor: 'var(--app-card-color)',
    borderColor: 'var(--app-border-color)',
  }),
  UiButtonTheme.with({
    key: 'unreadButton',
    textColor: 'var(--app-primary-color)',
    backgroundColor: 'transparent',
    hoverColor: 'transparent',
    padding: '0',
    width: '194px',
    textSize: 14,
    titleWeight: 400,
  }),
  UiButtonsTheme.with({ direction: 'vertical' }),
  UiTextButtonTheme.with({
    key: 'suffixIcon',
    textColor: 'var(--app-primary-color)',
    textSize: 16,
    fontWeight: 500,
    iconSize: 22,
    iconFirst: true,
    iconSpacing: 8,
  }),
  UiCheckboxTheme.with({ borderRadius: 2 }),
  // The selected tab has the page's colours turned round, so that it stands out in both modes.
  UiTabsTheme.with({
    key: 'wallet_tabs',
    height: 34,
    textSize: 15,
    fontWeight: 400,
    textColor: 'var(--app-card-color)',
    unselectedTextColor: 'var(--app-text-color)',
    selectedTabColor: 'var(--app-text-color)',
    tabColor: 'var(--app-surface-color)',
    labelPadding: '0 4px',
    tabPadding: '7px 12px',
    borderRadius: 25,
    indicatorColor: 'transparent',
    showDivider: false,
  }),
  UiAmountTheme.with({ fontSize: 17, fontWeight: 400, separator: ',' }),
  UiAmountTheme.with({ key: 'finance_large', fontWeight: 700 }),
  UiAmountTheme.with({ key: 'large_amount_bold', color: 'white', fontSize: 15, fontWeight: 500 }),
];
