// Route paths like those of the wallet and of the bank's shell. Instead of a page, each row's `builder` returns a word
// such as "edit".
import type { GroupPageRouter, PageRouter } from './page_router';

/** `pages` lists the rows as "path=page", separated by spaces. The rows in `more.children` are added after them. */
export function group(path: string, pages: string, more: Partial<GroupPageRouter> = {}): GroupPageRouter {
  const rows = pages.split(/\s+/).filter(Boolean);
  const children: PageRouter[] = rows.map((row) => {
    const [rowPath = '', page] = row.split('=');
    return { path: rowPath, builder: () => page };
  });
  return { path, ...more, children: [...children, ...(more.children ?? [])] };
}

const payment = '=edit history_view/:id=history :linkedId=edit edit/:id=edit sign/:id=sign view/:id=view';
const planned =
  '=edit from/:linkedId=from create_exist/:walletId=exist copy/:linkedId=copy edit/:id=edit sign/:id=sign view/:id=view';
const report = '=edit view/:id=view history_view/:id=history';

export const walletRoutes = (): PageRouter[] => [
  group(
    'cbr_pm',
    `adaptive_card=card request_password=auth internal_user/auth=auth internal_user/setup_password=setup esia=esia
     esia_warning=warning cbr_warning=warning scheduled_time_warning=warning bank_wallet_blocked_warning=warning
     bank_wallet_suspended_warning=warning autopayments_only_owner_warning=warning periodic_time_warning=warning
     cbrpm_transfer_dialog=transfer warning_dialog=warning issue/certs_ready=ready issue/:reissue=issue
     terminateAccess=terminate revokeCert=revoke revokeCertWarning=revoked block=block unblock=unblock cert_info=cert
     details/:id=details operation_details/:id=operation auto_payment_details/:id=auto auto_payment_create/:id=create
     close_auto_payment/:id=close budget=budget order_report_create=report order_report_list=reports
     history_warning=history operations_delay=delay operations_delay_success=delayed archive_operations/:id=archive
     restrictions=restrictions fraud_acknowledge=fraud notifications=notifications`,
    {
      children: [
        group('transfer_registry', 'list=registries details/:id=registry import=import send/:id=send'),
        { path: 'fraud_error', builder: () => 'error' },
      ],
    },
  ),
  group('petition', '', {
    children: [
      group('wallet_agreement', '=edit issue/:id=issue genCert/:id=cert'),
      group('wallet_by_phone_transfer', payment),
      group('wallet_replenishment', payment),
      group('wallet_sell', payment),
      group(
        'wallet_c2b_transfer',
        `=edit history_view/:id=history error=error saveToSign=save :linkedId=edit :walletId=edit edit/:id=edit
         sign/:id=sign view/:id=view`,
      ),
      group('wallet_b2c_refund_transfer', payment),
      group('wallet_register_transfer', 'history_view/:id=history'),
      group('wallet_set_scheduled', planned),
      group('wallet_set_periodic', planned),
      group('wallet_close', '=edit :walletId=edit edit/:id=edit sign/:id=sign view/:id=view'),
      group('wallet_change_registration_data', 'dialog=dialog :walletId=edit edit/:walletId=edit'),
      group('wallet_change_client_auth', '=edit edit=edit qr/:qrcId=qr'),
      group('wallet_b2b_transfer', payment),
      group('wallet_x2g_transfer', 'history_view/:id=history =edit edit/:id=edit sign/:id=sign view/:id=view'),
      group('wallet_order_notice', report),
      group('wallet_order_report_account', report),
      group('wallet_order_report_balance', report),
      group('wallet_order_report', 'view/:id=view history_view/:id=history'),
    ],
  }),
];

export const shellRoutes = (): PageRouter[] => [
  { path: '/', redirect: 'summary' },
  { path: 'summary', builder: () => 'summary' },
  { path: '/payment/qr', guards: [] },
  group('cbr_pm', ''),
  group('petition', ''),
  group('pdf_view', '=pdf'),
];
