// The links on the wallet's page that manage the wallet itself. The wallet's state decides which links are offered.
import type { CbrPm } from '~/morvel_core/product/cbr_pm';

type ManagementRow = {
  /** Key of the row's text. */
  readonly code: string;
  readonly icon: string;
  readonly route: string;
};

export function managementRows({ state, id = '' }: Pick<CbrPm, 'state' | 'id'>): ManagementRow[] {
  const wallet = encodeURIComponent(id);
  const rows: [isOffered: boolean, row: ManagementRow][] = [
    [state === 'open', { code: 'block', icon: 'wallet_block', route: 'cbr_pm/block' }],
    [state === 'blocked', { code: 'unblock', icon: 'wallet_unblock', route: 'cbr_pm/unblock' }],
    [state !== 'close', { code: 'close', icon: 'wallet_close', route: `petition/wallet_close/${wallet}` }],
    [state !== 'close', { code: 'terminate', icon: 'wallet_terminate_access', route: 'cbr_pm/terminateAccess' }],
    [
      state !== 'blocked',
      { code: 'reg_data', icon: 'wallet_reg_data', route: `petition/wallet_change_registration_data/${wallet}` },
    ],
    [state !== 'blocked', { code: 'reissue', icon: 'wallet_reissue', route: 'cbr_pm/issue/reissue' }],
    [state !== 'blocked', { code: 'revoke', icon: 'wallet_revoke_cert', route: 'cbr_pm/revokeCert' }],
  ];
  return rows.filter(([isOffered]) => isOffered).map(([, row]) => row);
}
