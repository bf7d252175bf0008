// While authorities have blocked part of the wallet's money, the customer can't open a payment. The page with the
// restrictions opens instead.
import { defer, of } from 'rxjs';
import { WalletStateService } from '~/morvel_core/product/wallet_state_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { LayoutGuard } from '~/ravel_app/router/page_router';

export const checkRestrictionsAppGuard: LayoutGuard = {
  checkGuard: () =>
    defer(() => {
      const wallet = Injector.find(WalletStateService)?.getLastWalletState();
      return of({ canActivate: !wallet?.hasBlockage, redirectTo: '/cbr_pm/restrictions' });
    }),
};
