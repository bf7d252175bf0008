// The common part of all pages that edit, confirm or show a document. It loads the document before the page starts,
// checks it and saves it.
import { concatMap, defer, EMPTY, filter, finalize, type Observable, of, take, tap } from 'rxjs';
import { NativeService } from '~/morvel_core/native_service';
import { Progress } from '~/morvel_core/progress/progress';
import { BLoC } from '~/ravel_app/async_page/bloc';
import { OnInitPage } from '~/ravel_app/async_page/on_init_page';
import { UnSubscriber } from '~/ravel_app/async_page/un_subscriber';
import { ElementsRef } from '~/ravel_app/controls/element/elements_ref';
import { ControlCollect } from '~/ravel_app/forms/data_form_control';
import { FormControl } from '~/ravel_app/forms/form_control';
import { FormError } from '~/ravel_app/forms/form_error';
import { FormErrors } from '~/ravel_app/forms/form_errors';
import { Injector } from '~/ravel_app/injector/injector';
import type { Key } from '~/ravel_app/injector/provider';
import { L10n } from '~/ravel_app/localization/l10n';
import { PageRoute } from '~/ravel_app/router/app_page_router';
import { RouterInfo } from '~/ravel_app/router/router_info';
import { Toast } from '~/ravel_app/toast/toast';
import { type Dictionary, dictionary } from '~/toolkit/dictionary';
import { logFailure } from '~/toolkit/log_failure';
import { type AbstractClass, type Mixed, mixin } from '~/toolkit/mixin';
import { navigatorOf } from '~/toolkit/navigator';
import { routeOf } from '~/toolkit/route_view';
import type { Context, State } from '~/toolkit/state';
import { PetitionField, writeValue } from './petition_field';
import type { AttachmentInfo, PetitionInfo } from './petition_info';
import { PetitionPart, ReleaseWidget } from './petition_parts';
import { PetitionService, WalletPetition } from './petition_service';

const unavailable = ['not_found', 'PETITION_UNAVAILABLE', 'PETITION_NOT_FOUND'];

/**
 * A page defines the document's `code`, a `PetitionField` for each field, its checks in `validateForm` and its views in
 * `blocs`. When `onInitPage` runs, the document is loaded and the fields are filled. If an existing document couldn't
 * be loaded, `isMissing` is true, and `onInitPage` runs again after the next attempt.
 */
export const PetitionForm = mixin(<B extends AbstractClass<State>>(Base: B) => {
  const Page = UnSubscriber(L10n(BLoC(OnInitPage(FormErrors(ElementsRef(RouterInfo(ControlCollect(Base))))))));

  abstract class PetitionForm extends Page {
    /** The code of the document's type. */
    abstract readonly code: string;
    /**
     * The injector's key of the service for these documents. If nothing is provided under it, the application's
     * `PetitionService` is used.
     */
    readonly moduleId: Key<PetitionService> = WalletPetition;
    /** The beginning of the server's paths for uploading and downloading attachments. */
    moduleApiPrefix = '/api';

    /** Undefined for a new document until it is saved. */
    petitionId: string | undefined;
    linkedId: string | undefined;
    /** What the server has sent about the document. If a page sets this before `onBeforeInit`, nothing is loaded. */
    petitionInfo: Partial<PetitionInfo> | undefined;
    /** Set this if the page has its own loading indicator. The progress overlay isn't shown then. */
    infoGiven = false;
    /**
     * For pages that are built from the server's description of the fields: a control for each field, by name. These
     * values aren't saved automatically.
     */
    fieldControls: ReadonlyMap<string, FormControl<unknown>> = new Map();
    readonly attachments = new FormControl<readonly AttachmentInfo[]>([]);
    /**
     * Whether the page was opened for an existing document that isn't loaded: either it is still loading, or loading
     * has failed. Nothing can be saved then, and nothing should be signed.
     */
    isMissing = false;
    /** Why the document couldn't be loaded. */
    loadError: unknown;
    #isSaving = false;

    get petitionService(): PetitionService {
      return Injector.find(this.moduleId) ?? Injector.get(PetitionService);
    }

    /** The document's values as they were loaded, by field name. */
    get fields(): Dictionary {
      return this.petitionInfo?.fields ?? {};
    }

    resolvePetitionInfo(): Observable<PetitionInfo> {
      const route = routeOf(this);
      const prefetched = route instanceof PageRoute ? route.takePrefetched() : undefined;
      if (prefetched) return prefetched as Observable<PetitionInfo>;
      return this.petitionService.petitionInfo(this.code, this.petitionId, this.linkedId, false);
    }

    override initState(): void {
      super.initState();
      // When the customer leaves a page, it stays mounted for a moment. Everything that the page has started must stop
      // immediately, above all a payment.
      routeOf(this)?.result.then(() => this.subscriptions.unsubscribe());
    }

    override async onBeforeInit(): Promise<void> {
      const { id, linkedId } = this.params;
      this.petitionId = id ? String(id) : undefined;
      this.linkedId = linkedId ? String(linkedId) : undefined;
      if (this.petitionInfo) this.#fill(this.petitionInfo);
      else await this.#load();
    }

    /** Fills the page's `PetitionField`s. Fields that the document doesn't contain get their default values. */
    deserializeFields(fields: Dictionary): void {
      for (const control of this.formControls) {
        const written = fields[control.key] ?? undefined;
        if (written === undefined) control.setValue(control.defaultValue);
        else if (control instanceof PetitionField) control.read(written);
      }
    }

    /** Returns the values to save, by field name. */
    serializeFields(): Dictionary {
      return dictionary(...this.formControls.map(({ key, value }) => ({ [key]: writeValue(value) })));
    }

    override validate(): boolean {
      if (this.isMissing) {
        this.clearErrors();
        // Try again to load the document and start the page. If the document is still loading, there is nothing to do.
        if (this.loadError) this.runInit();
        return false;
      }
      const arePartsValid = this.findElementsRef(PetitionPart).every((part) => part.validate());
      return super.validate() && arePartsValid;
    }

    /**
     * Checks the form, saves the document and emits its id. Completes without a value if the check fails, another save
     * is still running or the session is lost. Errors are shown to the customer and also passed on to the subscriber.
     */
    doSave(): Observable<string> {
      return defer(() => {
        if (this.#isSaving) return EMPTY;
        this.#isSaving = true;
        return this.petitionService.prepareForSaving().pipe(
          filter(() => this.validate()),
          concatMap(() => this.findElementsRef(ReleaseWidget)[0]?.release() ?? of(true)),
          take(1),
          concatMap(() => this.#save()),
          tap({
            next: (id) => {
              this.petitionId = id;
            },
            error: (error) => this.#showFailure(error, 'Ошибка сохранения документа'),
          }),
          finalize(() => {
            this.#isSaving = false;
          }),
        );
      });
    }

    #save(): Observable<string> {
      const parts = this.findElementsRef(PetitionPart).map((part) => part.serializeFields());
      const fields = dictionary(this.serializeFields(), ...parts);
      const { petitionId, attachments } = this;
      return this.petitionService.savePetition(fields, this.code, { petitionId, attachments: attachments.value });
    }

    async #load(): Promise<void> {
      // Only an existing document has to be loaded. A new one can be filled in even if the server doesn't answer.
      this.isMissing = Boolean(this.petitionId ?? this.linkedId);
      this.loadError = undefined;
      if (!this.infoGiven) Progress.showProgress(this, { modalOpened: this.data.modal === true });
      try {
        const info = await this.#request();
        if (info) this.#fill(info);
      } catch (error) {
        logFailure('petition info exception', error);
        if (await leaveIfUnavailable(this, error)) return;
        this.loadError = error;
        this.#showFailure(error, 'Ошибка загрузки документа');
      } finally {
        if (!this.infoGiven) Progress.hideProgress(this);
      }
    }

    /** Resolves with undefined when the session is lost. Never settles if the page is closed first. */
    #request(): Promise<PetitionInfo | undefined> {
      return new Promise((resolve, reject) => {
        this.subscriptions.add(
          this.resolvePetitionInfo().subscribe({ next: resolve, error: reject, complete: () => resolve(undefined) }),
        );
      });
    }

    #fill(info: Partial<PetitionInfo>): void {
      this.petitionInfo = info;
      this.attachments.setValue(info.attachments ?? []);
      const described = info.fieldTypes?.map(({ name = '' }) => [name, new FormControl(info.fields?.[name])] as const);
      this.fieldControls = new Map(described);
      if (info.fields) {
        for (const part of this.findElementsRef(PetitionPart)) part.deserializeFields(info.fields);
        this.deserializeFields(info.fields);
      }
      this.isMissing = false;
      this.redraw();
    }

    #showFailure(error: unknown, otherwise: string): void {
      if (isErrorList(error)) this.rejectArr(error);
      else Toast.of(this).show(otherwise);
    }
  }
  return PetitionForm;
});
export type PetitionForm = Mixed<typeof PetitionForm>;

/**
 * Handles a document that no longer exists or that the bank doesn't offer: tells the host the reason and opens the
 * summary page, from which the customer returns to the host. Resolves with false if the failure has another cause,
 * which the caller must handle.
 */
export async function leaveIfUnavailable(page: Context, failure: unknown): Promise<boolean> {
  if (!isErrorList(failure) || !unavailable.includes(failure[0].code)) return false;
  // A page that the customer has left must not open another one.
  if (!routeOf(page)?.owner) return true;
  const text = failure[0].message || 'Операция недоступна';
  Injector.find(NativeService)?.callMethod('errorToast', { text });
  // Return only once the summary page has closed. After an earlier return, the caller would start the document's page,
  // which is being removed.
  await navigatorOf(page).pushNamedAndRemoveUntil('/summary', () => false);
  return true;
}

function isErrorList(error: unknown): error is [FormError, ...FormError[]] {
  return Array.isArray(error) && error.length > 0 && error.every((each) => each instanceof FormError);
}
