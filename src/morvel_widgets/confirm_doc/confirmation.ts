// One confirmation of a document, from the request for a code to the bank's final answer. A confirmation goes through
// these steps:
//
//   asking ⇄ entering ⇄ signing → checking → done, failed or unknown
//
// If the reply to the signature is already final, "checking" is skipped.
import { BehaviorSubject, type Observable, Subscription, timer } from 'rxjs';
import { BankRejection, isRejection } from '~/morvel_core/api_client/failures';
import type { PetitionService } from '~/morvel_core/petitions/petition_service';
import type { PreSignData, SigningState } from '~/morvel_core/petitions/signing';
import { FormControl } from '~/ravel_app/forms/form_control';
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';
import { isRejected, newSignature, type SentSignature, signatureOutcome } from './signature_outcome';

export type Step =
  /** The module asks the bank how the customer has to confirm. The bank also sends a code if one is needed. */
  | { readonly name: 'asking' }
  /** The customer enters the code, or only confirms with a tap. `errors` says why the last attempt failed. */
  | { readonly name: 'entering'; readonly errors?: readonly FormError[] }
  | { readonly name: 'signing' }
  /** Only the bank knows whether the document is already signed. So the customer can't go back to "entering". */
  | { readonly name: 'checking' }
  | { readonly name: 'done' }
  /** The document isn't signed, and this confirmation has ended. */
  | { readonly name: 'failed'; readonly errors: readonly FormError[] }
  /** The bank didn't say in time whether the document is signed. */
  | { readonly name: 'unknown' };

export type SigningService = Pick<PetitionService, 'preSign' | 'sign' | 'signingState'>;

type Options = {
  readonly service: SigningService;
  readonly documents: Parameters<SigningService['preSign']>[0];
  /** Waits for one SMS per subscription, and emits the code from this SMS. */
  readonly smsCodes: Observable<string>;
  text(key: string): string;
  /** Called before a signature is sent, and when `resume` continues with an earlier one. */
  onSending?(signature: SentSignature): void;
  /**
   * Called with the errors if the request for the first code fails, or if the request to sign is rejected or can't be
   * sent. Not called for a wrong code. The confirmation then ends. By default the dialog shows the errors.
   */
  onError?: ((errors: ServerErrorList) => void) | undefined;
};

/** Milliseconds to wait for the reply to a signature before asking for the document's state. */
const replyTime = 10_000;

export class Confirmation {
  readonly steps = new BehaviorSubject<Step>({ name: 'asking' });
  /** The code that the customer types, or that comes from an SMS or a push message. */
  readonly code = new FormControl<string>();
  /**
   * The bank's reply to the request for the first code. `otpNumber` is updated with each new code. Undefined until the
   * first reply arrives.
   */
  data: PreSignData | undefined;
  private readonly subscriptions = new Subscription();
  private sms = Subscription.EMPTY;
  private signature: SentSignature | undefined;

  constructor(private readonly options: Options) {}

  get step(): Step {
    return this.steps.value;
  }

  /** Asks the bank to send the first code or, in the step "entering", a new code. */
  ask(): void {
    if (this.data && this.step.name !== 'entering') return;
    const { service, documents, smsCodes } = this.options;
    // Clear the old code. Otherwise it would fill the input, and the customer couldn't type the new code.
    this.code.setValue(undefined);
    // Subscribe before the request, because the phone only passes on an SMS that arrives while the module waits for it.
    this.sms.unsubscribe();
    this.sms = smsCodes.subscribe((code) => this.code.setValue(code));
    this.subscriptions.add(this.sms);
    this.send('asking', service.preSign(documents, this.data?.contextId), {
      next: (reply) => {
        if (!reply.contextId && !this.data) return this.fail();
        this.data = { ...(this.data ?? reply), otpNumber: reply.otpNumber };
        this.setStep({ name: 'entering' });
      },
      error: (error) => {
        const errors = error instanceof ServerErrorList ? error : this.failure();
        if (this.data) this.showError(errors);
        else this.reportErrors(errors);
      },
    });
  }

  /** Signs with the code, or with an empty text if no code is needed. */
  sign(signData: string): void {
    if (this.step.name !== 'entering') return;
    const { service, onSending } = this.options;
    const signature = newSignature(this.data?.contextId);
    this.signature = signature;
    onSending?.(signature);
    const signing = this.send('signing', service.sign(signature.contextId, signData), {
      next: ({ success, needRetry, acceptKey }) => {
        if (success && (!needRetry || acceptKey)) return this.setStep({ name: 'done' });
        signature.isReceived = success !== undefined || needRetry === true;
        // Only a clear rejection means that the document isn't signed. After any other reply, ask for the document's
        // state.
        if (success !== false || needRetry) return this.check();
        this.code.setValue(undefined);
        this.showError(this.failure('invalidSign', 'confirmOperation.error.notConfirm'));
      },
      error: (error) => {
        // If the bank rejected the code, clear the input to make room for another code. If there was no connection,
        // keep the code, so that it can be sent again.
        if (error instanceof BankRejection) this.code.setValue(undefined);
        if (isRejection(error)) this.reportErrors(error);
        else this.check();
      },
    });
    signing.add(timer(replyTime).subscribe(() => this.check()));
  }

  /**
   * Asks for the document's state until this state is final or the time is up. Still accepts a late reply to the
   * request to sign.
   */
  check(): void {
    if (this.step.name !== 'signing' || !this.signature) return;
    this.setStep({ name: 'checking' });
    const outcome = signatureOutcome(this.options.service, this.signature);
    this.subscriptions.add(
      outcome.subscribe({
        next: (state) => this.setStep(this.stepOf(state)),
        error: () => this.setStep({ name: 'unknown' }),
        complete: () => this.steps.complete(),
      }),
    );
  }

  /** Continues with a signature that was sent earlier and whose outcome is unknown. */
  resume(signature: SentSignature): void {
    this.signature = signature;
    this.options.onSending?.(signature);
    this.setStep({ name: 'signing' });
    this.check();
  }

  /**
   * Call this when the customer leaves the dialog. If a signature was already sent, the confirmation still waits for
   * its outcome. Otherwise the confirmation is cancelled.
   */
  leave(): void {
    if (this.step.name === 'signing' || this.step.name === 'checking') return;
    this.subscriptions.unsubscribe();
    this.steps.complete();
  }

  private stepOf(state: SigningState): Step {
    if (!isRejected(state)) return { name: 'done' };
    return { name: 'failed', errors: this.failure('timeout', 'confirmOperation.error.responseTimeout', state.reason) };
  }

  /**
   * Sends a request to the bank. If the session is lost, the request completes without a reply, and the confirmation
   * fails.
   */
  private send<T>(
    name: 'asking' | 'signing',
    request: Observable<T>,
    answer: { next(reply: T): void; error(error: unknown): void },
  ): Subscription {
    this.setStep({ name });
    const complete = () => {
      if (this.step.name === name) this.fail();
    };
    const sent = request.subscribe({ ...answer, complete });
    this.subscriptions.add(sent);
    return sent;
  }

  private reportErrors(errors: ServerErrorList): void {
    const { onError } = this.options;
    if (onError) {
      this.subscriptions.unsubscribe();
      onError(errors);
    } else this.showError(errors);
  }

  /** Shows the first error, and lets the customer try again if that is possible. */
  private showError([error]: ServerErrorList): void {
    const message = error?.message ?? this.options.text('loginConfirm.failed');
    const errors = [new FormError({ code: 'notSigned', ...error, message })];
    this.setStep({ name: this.data && this.step.name !== 'checking' ? 'entering' : 'failed', errors });
  }

  private fail(): void {
    this.setStep({ name: 'failed', errors: this.failure() });
  }

  private failure(code = 'notSigned', key = 'loginConfirm.failed', message = this.options.text(key)): ServerErrorList {
    return new ServerErrorList(new FormError({ code, message }));
  }

  private setStep(step: Step): void {
    if (step.name === 'done' || step.name === 'failed' || step.name === 'unknown') this.subscriptions.unsubscribe();
    this.steps.next(step);
  }
}
