// What the customer can do with an open document besides saving it. The keys of `documentActions` are the names that
// the server uses for these actions.
import { catchError, concatMap, defer, EMPTY, filter, from, map, type Observable, of, tap } from 'rxjs';
import { toBase64 } from '~/host/bytes';
import { HostPort } from '~/host/host_port';
import { isJsonObject } from '~/host/json';
import { Progress } from '~/morvel_core/progress/progress';
import { RightsService } from '~/morvel_core/rights/rights_service';
import { endsWithSession } from '~/morvel_core/session/session_service';
import { Config, isOn } from '~/ravel_app/config/config';
import { ApiClient, type DownloadOptions } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { serviceKey } from '~/ravel_app/injector/provider';
import type { Dictionary } from '~/toolkit/dictionary';
import { logNavigationFailure } from '~/toolkit/log_failure';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import type { PetitionForm } from './petition_form';

/** The action starts when somebody subscribes. */
type Action = (form: PetitionForm) => Observable<unknown>;

/** Saves the document as a template. Provide this in an application that has templates. */
export const SaveTemplate = serviceKey<Action>('SaveTemplate');

export const documentActions: ReadonlyMap<string, Action> = new Map([
  ['canPrintXsl', exportXls],
  ['canPrintTicket', exportPdf],
  ['canClone', open(clonePath)],
  ['canEdit', open(pagePath('edit'))],
  ['canSign', open(pagePath('sign'))],
  ['canCancel', cancel],
  ['canDelete', remove],
  ['hasPrint', exportPdf],
  ['canPrint', exportPdf],
  ['canCreateTemplate', (form) => defer(() => Injector.get(SaveTemplate)(form))],
  ['canRevoke', revoke],
  [
    'canMakePeriodic',
    open(periodicPath, ({ code, params }) => ({ category: isService(code) ? (params.category ?? '') : '' })),
  ],
  ['canCreateCurrTxInfo', open((form) => `petition/CURRENCY_TRANSACTIONS_INFO/${form.code}_${idOf(form)}`)],
  ['canSentEmail', doNothing],
  ['canAcknowledge', doNothing],
  ['exportPdf', exportPdf],
  ['view', open(pagePath('view'))],
  ['sign', open(pagePath('sign'))],
  ['printPdf', printPdf],
]);

/** Returns an action that opens a page. The action completes without waiting until this page is closed. */
function open(path: (form: PetitionForm) => string, args?: (form: PetitionForm) => Dictionary): Action {
  return (form) => defer(() => of(push(form, path(form), args?.(form))));
}

function push(form: PetitionForm, path: string, args?: Dictionary): void {
  navigatorOf(form).pushNamed(path, args).catch(logNavigationFailure);
}

/**
 * Hides the progress overlay and returns whether the document's page is on top. If it isn't, the customer has moved on
 * to another page and must stay there.
 */
function isPageOnTop(form: PetitionForm): boolean {
  Progress.hideProgress(form);
  return routeOf(form)?.isCurrent === true;
}

/**
 * Replaces the document's page with another one. If the customer has moved on to another page, or if the new page can't
 * be opened, the document's page only closes.
 */
function replace(form: PetitionForm, path: string): void {
  const page = routeOf(form);
  if (!isPageOnTop(form)) {
    page?.close();
    return;
  }
  navigatorOf(form)
    .pushReplacementNamed(path)
    .catch((error) => {
      page?.close();
      logNavigationFailure(error);
    });
}

function typeOf({ fields, code }: PetitionForm): string {
  return String(fields.type ?? code);
}

function idOf({ petitionId }: PetitionForm): string {
  return encodeURIComponent(petitionId ?? '');
}

function pagePath(page: string) {
  return (form: PetitionForm) => `petition/${encodeURIComponent(typeOf(form))}/${page}/${idOf(form)}`;
}

function clonePath(form: PetitionForm): string {
  const reply = form.code === 'inpayment' ? form.fields.replyType : undefined;
  const type = String(reply ?? form.code);
  const service = type.startsWith('pt') ? 'payment_service/' : '';
  return `petition/${service}${encodeURIComponent(type)}/${reply == null ? '' : 'inpayment_'}${idOf(form)}`;
}

function periodicPath(form: PetitionForm): string {
  return `petition/periodic/${isService(form.code) ? 'payment_service' : form.code}/payment_${idOf(form)}`;
}

function isService(code: string): boolean {
  return /^ptc?_/.test(code);
}

function doNothing(): Observable<undefined> {
  return of(undefined);
}

function post(path: string, body: object): Observable<unknown> {
  return Injector.get(ApiClient).send('POST', path, { body });
}

function revoke(form: PetitionForm): Observable<unknown> {
  return post('/api/petition/revoke', { id: form.petitionId, operationType: typeOf(form) });
}

/** Emits the file's bytes. If the download fails, completes without a value. */
function download(path: string, options: DownloadOptions): Observable<Uint8Array> {
  return Injector.get(ApiClient)
    .download(path, options)
    .pipe(
      endsWithSession,
      map(({ bytes }) => bytes),
      filter((bytes) => bytes !== undefined),
      catchError(() => EMPTY),
    );
}

function exportXls(form: PetitionForm): Observable<unknown> {
  const path = `/json/petitions/xls?id=${encodeURIComponent(form.code)}&petitionId=${idOf(form)}`;
  return download(path, { contentType: 'application/xsl' }).pipe(map(() => true));
}

function pdfOf({ petitionId, code }: PetitionForm, needOpen: boolean): Observable<Uint8Array> {
  const body = { petitionId, petitionCode: code };
  return download('/api/petition/printPdf', { body, contentType: 'application/json', needOpen });
}

function exportPdf(form: PetitionForm): Observable<unknown> {
  return pdfOf(form, true).pipe(map(() => true));
}

function printPdf(form: PetitionForm): Observable<unknown> {
  return pdfOf(form, false).pipe(
    concatMap((bytes) => Injector.get(HostPort).call('files', 'print', { bytes: toBase64(bytes) })),
    map(() => true),
  );
}

/** Withdraws the customer's signature. */
function cancel(form: PetitionForm): Observable<unknown> {
  const needsConfirmation = Injector.get(RightsService).available('actions/remove_signature/showConfirm', {
    byDefault: false,
  });
  const body = { petitionId: form.petitionId, itemCode: form.fields.type ?? null };
  return ask(form, needsConfirmation && 'petition/confirm_revoke_signature').pipe(
    concatMap((isConfirmed) => {
      if (!isConfirmed) return of(true);
      return post('/json/petitions/remove_signature', body).pipe(
        tap(() => isPageOnTop(form) && push(form, 'history')),
        filter((reply) => reply !== null),
        map(() => true),
      );
    }),
  );
}

/** Deletes the document. Emits false if the customer doesn't agree in the dialog. */
function remove(form: PetitionForm): Observable<unknown> {
  const { params, data } = form;
  const type = params.isIncorrect === true ? 'incorrect' : typeOf(form);
  const needsConfirmation = isOn('ovant.use.modal.confirm.delete.document');
  return ask(form, needsConfirmation && 'petition/delete_confirm', { documentType: type }).pipe(
    catchError(() => of(false)),
    concatMap((isConfirmed) => {
      if (!isConfirmed) return of(false);
      return post('/api/petition/delete', { id: form.petitionId, operationType: type }).pipe(
        tap(() => {
          const next = params.afterDeleteUrl ?? data.afterDeleteUrl ?? resolveNextLinkAfterDelete(type);
          replace(form, String(next));
        }),
      );
    }),
  );
}

/** Emits whether the customer has agreed in the dialog. Without a dialog, emits true. */
function ask(form: PetitionForm, dialog: string | false, args?: Dictionary): Observable<boolean> {
  if (!dialog) return of(true);
  return defer(() => from(navigatorOf(form).pushNamed(dialog, args))).pipe(map((answer) => answer === true));
}

function resolveNextLinkAfterDelete(type: string): string {
  const config = Injector.get(Config);
  const links = config.get('ovant.use.alternative.stateInfo.petition');
  const entry = isJsonObject(links) ? links[type] : undefined;
  if (isJsonObject(entry) && entry.link) return String(entry.link);
  const types = config.get('ovant.use.alternative.stateInfo.petition.codes');
  const isService = config.get('ovant.use.alternative.stateInfo.petition.service') === true && type.startsWith('pt_');
  return (Array.isArray(types) && types.includes(type)) || isService ? 'history' : 'petition_history';
}
