// The bank's look of what the wallet's pages share.
import { RedirectWarningTheme } from '~/wallet/widgets/redirect_warning/redirect_warning_theme';
import { PetitionViewTheme } from '~/wallet/widgets/result/petition_view_theme';
import { WalletTimeListHeaderTheme } from '~/wallet/widgets/wallet_time_list_header_theme';

export const walletThemes = [
  RedirectWarningTheme.with({ titleFontSize: 20, titleFontWeight: 500, fontSize: 15, fontWeight: 400 }),
  PetitionViewTheme.with({
    detailsMargin: '0',
    detailsPadding: '0',
    detailsCrossAxisAlignment: 'stretch',
    collapseTitleTheme: { textSize: 18, fontWeight: 500, padding: '0' },
    nextButtonWidth: '100%',
    useSubstrate: false,
  }),
  WalletTimeListHeaderTheme.with({
    fontWeight: 700,
    fontSize: 11,
    color: 'var(--app-secondary-text-color)',
    padding: '0',
    showToday: true,
    upperCase: true,
  }),
];
