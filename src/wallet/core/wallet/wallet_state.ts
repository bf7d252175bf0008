// A customer's wallet: reads it from the platform and keeps what was last known of it.

import { catchError, concatMap, defer, filter, from, map, type Observable, of, throwError } from 'rxjs';
import * as v from 'valibot';
import type { Platform } from '~/host/platform';
import { NobodyKnows } from '~/morvel_core/api_client/failures';
import { CbrPm } from '~/morvel_core/product/cbr_pm';
import { knownProducts } from '~/morvel_core/product/known_products';
import type { ProductState } from '~/morvel_core/product/product';
import { WalletStateService } from '~/morvel_core/product/wallet_state_service';
import { jsonRecord, text } from '~/morvel_core/utils/json_record';
import { askAgain } from '~/morvel_core/waiting/ask_again';
import { dateTimeToShortText } from '~/ravel_app/date_utils/date_format';
import type { EventService } from '~/ravel_app/event/event_service';
import { logFailure } from '~/toolkit/log_failure';
import type { CbrPmService } from '~/wallet/core/platform/cbr_pm_service';
import { steps } from '~/wallet/core/platform/steps';
import { withOnePassword } from '~/wallet/core/platform/until_done';
import { cbrMapErrors, isWalletClosed, noWallet, speaksOfKey } from '~/wallet/core/platform/wallet_errors';

/** What the bank itself says of the wallet: "ACTV", "BLCK", "CLSD" or "SUSP". */
const BankWalletState = jsonRecord(v.object({ status: text }));
type BankWalletState = v.InferOutput<typeof BankWalletState>;

/** What the bank's status makes of the wallet. */
export const statesOfBank = new Map<string | undefined, ProductState>([
  ['BLCK', 'blocked'],
  ['ACTV', 'open'],
  ['CLSD', 'close'],
]);

/** Amounts and the agreement's date stay as they are when missing; anything else missing is unknown from now on. */
type WalletUpdate = {
  readonly id?: string | undefined;
  readonly state?: ProductState | undefined;
  readonly certificate?: boolean | undefined;
  readonly account?: string | undefined;
  readonly availableBalance?: number | undefined;
  readonly balance?: number | undefined;
  readonly blockedBalance?: number | undefined;
  readonly hasBlockage?: boolean;
  readonly certRequestGuid?: string | undefined;
  readonly agreementDate?: string | undefined;
};

/** Each customer has one of their own. */
export class WalletState extends WalletStateService {
  private wallet: CbrPm | undefined;

  constructor(
    private readonly platform: Platform,
    private readonly service: CbrPmService,
    private readonly events: EventService,
  ) {
    super();
  }

  /** Never fails: without a wallet, or when it can't be read, the list is empty. */
  getWalletInfo(): Observable<readonly CbrPm[]> {
    const { identity } = this.service;
    return steps(async (step) => {
      try {
        if (!identity.ids) return [];
        const before = this.getLastWalletState()?.certificate;
        const wallet = await step(this.read());
        identity.remember({ accessEnd: null });
        // What is known of the certificate comes from its issue and revocation, or from a key that is taken or refused.
        const { certificate, certRequestGuid } = this.getLastWalletState() ?? {};
        this.updateWalletInfo({ ...wallet, certificate: before === false || certificate, certRequestGuid });
        return [wallet];
      } finally {
        // However it ends, also when nobody listens any more: whoever shows the wallet waits for this.
        const stored = this.getLastWalletState();
        if (stored) stored.loaded = true;
        knownProducts.changed();
      }
    }).pipe(
      catchError((error) => {
        logFailure('error parse  cbrpm', error);
        if (isWalletClosed(error)) this.processWalletClosed();
        else if (cbrMapErrors(error).length > 0) this.events.next('walletNotRead');
        if (speaksOfKey(error)) this.processKeyRefused();
        return of([]);
      }),
    );
  }

  /** The wallet's state on the platform, as it is now. */
  askState(): Observable<ProductState | undefined> {
    return this.read().pipe(
      map(({ state }) => state),
      catchError((failure) => (isWalletClosed(failure) ? of('close' as const) : throwError(() => failure))),
    );
  }

  /**
   * Finds out, when it isn't known what has become of a key, whether the platform takes the wallet's no more. A refusal
   * that speaks of something else says nothing of that.
   */
  isKeyRefused(): Observable<boolean> {
    const { identity } = this.service;
    const { ids } = identity;
    // Without one there is nothing to ask with.
    if (!ids) return throwError(() => new NobodyKnows());
    const isRefused = defer(() => {
      // Whoever has read the wallet meanwhile was refused, and has put another in its place, or none.
      if (identity.getFingerprint() !== ids.fingerprint) return of(true);
      return this.ask().pipe(
        map(() => false),
        catchError((failure) => {
          if (speaksOfKey(failure) || isWalletClosed(failure)) return of(true);
          throw failure;
        }),
      );
    });
    return askAgain(withOnePassword(isRefused), (is, isLast) => is || isLast, { insists: true });
  }

  /** Stores the wallet and has the products reloaded. Does nothing for a customer who has none on this phone. */
  updateWalletInfo(update: WalletUpdate): void {
    if (this.storedName === undefined) return;
    const { id, state, certificate, account, hasBlockage = false } = update;
    const wallet = this.getLastWalletState() ?? new CbrPm({ currency: 'RUB' });
    this.wallet = wallet;
    Object.assign(wallet, { id, number: id, state, certificate, account, hasBlockage, loaded: true });
    wallet.availableBalance = update.availableBalance ?? wallet.availableBalance;
    wallet.balance = update.balance ?? wallet.balance;
    wallet.blockedBalance = update.blockedBalance ?? wallet.blockedBalance;
    wallet.certRequestGuid = update.certRequestGuid ?? wallet.certRequestGuid;
    wallet.agreementDate = update.agreementDate ?? wallet.agreementDate;
    wallet.actualDateTime = dateTimeToShortText.format(new Date());
    this.platform.setPreference(this.storedName, JSON.stringify(wallet.toJson()));
    this.events.next('updateProducts');
  }

  /** Changes some of what is known of the wallet; does nothing without one. */
  changeWallet(change: WalletUpdate): void {
    const wallet = this.getLastWalletState();
    if (!wallet) return;
    const { id, state, certificate, account } = wallet;
    this.updateWalletInfo({ id, state, certificate, account, ...change });
  }

  /** The same record until the customer changes. Elements that read it are drawn again when it changes. */
  getLastWalletState(): CbrPm | undefined {
    knownProducts.read();
    const stored = this.storedName && this.platform.preferences.get(this.storedName);
    if (typeof stored !== 'string') return undefined;
    this.wallet ??= CbrPm.fromJson(JSON.parse(stored));
    return this.wallet;
  }

  /** For a wallet that is to be replaced by a new one. */
  forgetWallet(): void {
    if (this.storedName) this.platform.setPreference(this.storedName, null);
    this.wallet = undefined;
    knownProducts.changed();
  }

  processWalletClosed(): void {
    const wallet = this.getLastWalletState();
    if (!wallet) return;
    const { state, balance, availableBalance, hasBlockage } = wallet;
    // Each change has the products reloaded, which asks the platform again.
    if (state === 'close' && balance === 0 && availableBalance === 0) return;
    this.changeWallet({ state: 'close', availableBalance: 0, balance: 0, hasBlockage });
  }

  /** The customer's access to the platform has ended: this phone doesn't know any more who they were there. */
  endAccess(): void {
    const { identity } = this.service;
    this.updateWalletInfo({ id: identity.getWalledId(), state: 'close', certificate: true, availableBalance: 0 });
    identity.remember({ walletId: null, fingerprint: null, participantId: null, accessEnd: null });
    knownProducts.changed();
  }

  private processKeyRefused(): void {
    const { state, certificate } = this.getLastWalletState() ?? {};
    if (this.service.identity.isAccessEnding) this.endAccess();
    else if (certificate && state !== 'pending') this.changeWallet({ certificate: false });
  }

  /** The wallet as last known, once the platform had its chance to say that it is closed. */
  load(): Observable<readonly CbrPm[]> {
    return steps(async (step) => {
      const { ids } = this.service.identity;
      if (ids) await step(this.probe(ids));
      const wallet = this.getLastWalletState();
      if (wallet?.state === 'pending' && wallet.certRequestGuid) {
        const isReady = await step(this.areCertificatesReady(wallet.certRequestGuid));
        if (isReady) wallet.certsReady = true;
      }
      return wallet ? [wallet] : [];
    });
  }

  getBankWalletState(): Observable<BankWalletState> {
    return this.service.post('/cbr_pm/getBankWalletState').pipe(map((reply) => v.parse(BankWalletState, reply)));
  }

  /** Takes over the bank's own view of the wallet. Gives a value when it did. */
  getDbWalletState(): Observable<ProductState> {
    return this.service.post('/cbr_pm/getDbWalletState').pipe(
      map((reply) => statesOfBank.get(v.parse(BankWalletState, reply).status)),
      filter((state) => {
        const wallet = this.getLastWalletState();
        // A pending one can't be used before its certificates are installed, whatever the bank calls it.
        if (!state || !wallet || wallet.state === 'pending') return false;
        // Nothing new is no reason to load all products again.
        if (wallet.state !== state || wallet.hasBlockage) this.changeWallet({ state });
        return true;
      }),
      map((state) => state as ProductState),
    );
  }

  private read(): Observable<CbrPm> {
    const { identity } = this.service;
    return defer(() => {
      if (!identity.newKeys) return this.ask();
      const loaded = from(import('~/wallet/core/certificates/new_keys'));
      return loaded.pipe(concatMap(({ withAnyKey }) => withAnyKey(this.ask(), identity)));
    });
  }

  private ask(): Observable<CbrPm> {
    return defer(() => {
      const { ids } = this.service.identity;
      if (!ids) throw noWallet();
      const first = { path: '/cbr_pm/getXmlWalletInfo', body: ids };
      return this.service.signedExchange(first, { path: '/cbr_pm/getWalletInfo' }).pipe(map(CbrPm.fromJson));
    });
  }

  private get storedName(): string | undefined {
    const id = this.service.identity.getWalledId();
    return id === undefined ? undefined : `_cbrPmWalletState_${id}`;
  }

  private probe(ids: NonNullable<CbrPmService['identity']['ids']>): Observable<unknown> {
    return this.service.post('/cbr_pm/getXmlWalletInfo', ids).pipe(
      catchError((error) => {
        if (isWalletClosed(error)) this.processWalletClosed();
        return of(undefined);
      }),
    );
  }

  private areCertificatesReady(guid: string): Observable<boolean> {
    return steps(async (step) => {
      const { getCreatedUcCertificate } = await import('~/wallet/core/certificates/certificates');
      return (await step(getCreatedUcCertificate(guid))).certificate !== undefined;
    }).pipe(catchError(() => of(false)));
  }
}
