import { Injector } from '~/ravel_app/injector/injector';
import { CbrPmService } from '~/wallet/core/platform/cbr_pm_service';
import { WalletState } from './wallet_state';

/** The signed-in customer's services. What is begun with them goes on for that customer, whoever signs in meanwhile. */
export const ownServices = () => ({ service: Injector.get(CbrPmService), wallet: Injector.get(WalletState) });
export type OwnServices = ReturnType<typeof ownServices>;
