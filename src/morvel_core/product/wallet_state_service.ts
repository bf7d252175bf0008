// What the shell needs from the wallet: its last known state, and a way to read it again. The wallet provides this
// service.
import type { Observable } from 'rxjs';
import type { CbrPm } from './cbr_pm';

export abstract class WalletStateService {
  abstract getLastWalletState(): CbrPm | undefined;

  /**
   * Reads the wallet from the platform and stores it, which also reloads the products. Emits an empty list if there is
   * no wallet or it can't be read.
   */
  abstract getWalletInfo(): Observable<readonly CbrPm[]>;
}
