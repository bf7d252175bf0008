// Opening agreement, blocking, unblocking and closing of the wallet, and the end of the customer's access to the platform.
import { map, type Observable, tap } from 'rxjs';
import * as v from 'valibot';
import type { ProductState } from '~/morvel_core/product/product';
import { Injector } from '~/ravel_app/injector/injector';
import { isTable } from '~/ravel_app/localization/merge_deep';
import { CbrPmService } from './cbr_pm_service';
import { steps } from './steps';
import { oneError } from './wallet_errors';
import { WalletState } from './wallet_state';

const stateAfter = { BLOCK: 'blocked', ACTIVE: 'open', CLOSE: 'close' } satisfies Record<string, ProductState>;

/** Gives a value when the platform has done it. Only a blocked wallet can be closed. */
export function changeWalletStatus(newWalletStatus: keyof typeof stateAfter): Observable<unknown> {
  return steps(async (step) => {
    const service = Injector.get(CbrPmService);
    const { ids } = service.identity;
    if (!ids) throw oneError('no_wallet', 'Некорректные данные по ПлЦР');
    const wish = { path: '/cbr_pm/getXmlWalletManagmentPossibility', body: { ...ids, newWalletStatus } };
    const model = await step(service.signedExchange(wish, { path: '/cbr_pm/walletManagmentToModelTranslation' }));
    const confirmed = await step(service.addDigestBase64(v.parse(v.string(), model)));
    const reply = await step(service.post('/cbr_pm/blockWallet', await step(service.sign(confirmed))));
    Injector.get(WalletState).changeWallet({ state: stateAfter[newWalletStatus] });
    return reply;
  });
}

/** On success the wallet counts as closed, and the phone forgets who the customer was on the platform. */
export function terminateAccess(): Observable<unknown> {
  const { identity } = Injector.get(CbrPmService);
  return Injector.get(CbrPmService)
    .post('/cbr_pm/terminateAccess', { participantId: identity.getParticipantId() ?? null })
    .pipe(
      tap((reply) => {
        if (!isTable(reply) || reply.success !== true) return;
        const id = identity.getWalledId();
        Injector.get(WalletState).updateWalletInfo({ id, state: 'close', certificate: true, availableBalance: 0 });
        identity.remember({ walletId: null, fingerprint: null, participantId: null });
      }),
    );
}

/** Gives the id of the new agreement. */
export function makeAgreementPetition(): Observable<string> {
  return Injector.get(CbrPmService).post('/issue/submit').pipe(map(String));
}

export function agreementPetitionInfo(petitionId: string): Observable<unknown> {
  return Injector.get(CbrPmService).post('/issue/info', { petitionId });
}
