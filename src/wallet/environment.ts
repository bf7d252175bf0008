// The wallet's default settings. The bank's application overrides some of them.
import type { Settings } from '~/ravel_app/config/settings';

/**
 * Accounts that match any of these conditions can neither pay for a top-up of the wallet nor receive money from the
 * wallet.
 */
const excludedAccounts = [
  'depositAccount',
  'type: broker, metal, bonus, loan, deposit',
  'accountType: loan',
  'keepraAccount',
  'allAnyCardsAccount',
  'state: !open',
];

export const environment = {
  'ovant.wallet_module.enabled': true,
  'ovant.cbr.hide.sbp.fields': true,
  'ovant.wallet.hide.history.warning': true,
  'ovant.cbr_pm.c2g.enabled': true,
  'ovant.cbr_pm.history_view.show_bic.enabled': false,
  'ovant.wallet.history.archive.hide.loading': true,
  'ovant.wallet.show_new_card.web': true,
  'wallet.account_contract_url': 'https://www.cbr.ru/fintech/dr/',
  'http.debug': true,
  cbr_pm_uri: '/wallet',
  cbr_pm_static_config: false,
  cbr_pm_oid_corporate: '1.2.643.2.2.50.1.9.4367037.799597.9652585.752773.50722.35741',
  cbr_pm_oid_physical: '1.2.643.2.2.50.1.9.1007705.5486566.9717112.10245307.28207.56762',
  cbr_pm_usage_oid_corporate: '1.3.6.1.4.1.10244.7.50.3.2',
  cbr_pm_usage_oid_physical: '1.3.6.1.4.1.10244.7.50.3.1',
  'cbr_pm_crls.remote.enabled': false,
  tls_enabled: false,
  tls_cert_template_oid: '1.2.643.2.2.46.0.6',
  tls_cert_usage_oid: '1.3.6.1.5.5.7.3.2',
  wallet_hide_auth_for_physical: true,
  'ovant.rigths.data': {
    'wallet_sell/accountTo': {
      include: ['account'],
      exclude: [...excludedAccounts, 'allowInPayments: false', 'currency: !RUB'],
    },
    'wallet_replenish/accountFrom': { include: ['account'], exclude: [...excludedAccounts, 'currency: !RUB'] },
  },
} satisfies Partial<Settings>;
