// What the shell asks of the wallet: its last known state, and to read it anew. The wallet itself provides the service.
import type { Observable } from 'rxjs';
import type { CbrPm } from './cbr_pm';

export abstract class WalletStateService {
  abstract getLastWalletState(): CbrPm | undefined;

  /** Reads the wallet from the platform and stores it, which makes the products reload. Empty when there is none. */
  abstract getWalletInfo(): Observable<readonly CbrPm[]>;
}
