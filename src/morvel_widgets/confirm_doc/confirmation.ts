// One confirmation of a document, from the request for a code to the bank's final word. It is in one step at a time:
//
//   asking ⇄ entering ⇄ signing → checking → done or failed
//
// What needs no checking goes to the end at once.
import { BehaviorSubject, concatMap, map, type Observable, retry, Subscription, timer } from 'rxjs';
import { isRefusal } from '~/morvel_core/api_client/is_refusal';
import type { PetitionService } from '~/morvel_core/petitions/petition_service';
import { NeedRetry, type PreSignData, type SigningState } from '~/morvel_core/petitions/signing';
import { FormControl } from '~/ravel_app/forms/form_control';
import { FormError, ServerErrorList } from '~/ravel_app/forms/form_error';

export type Step =
  /** The bank is asked to send a code, or whether one is needed at all. */
  | { readonly name: 'asking' }
  /** The customer's turn. The errors tell why the last attempt came to nothing. */
  | { readonly name: 'entering'; readonly errors?: readonly FormError[] }
  | { readonly name: 'signing' }
  /** The document may be signed already, and only the bank can tell. So there is no way back to entering. */
  | { readonly name: 'checking' }
  | { readonly name: 'done' }
  /** The document isn't signed, and this confirmation is over. */
  | { readonly name: 'failed'; readonly errors: readonly FormError[] };

export type SigningService = Pick<PetitionService, 'preSign' | 'sign' | 'signingState'>;

/** For the part of the dialog in which the customer confirms. */
export type ProviderProps = { confirmation: Confirmation; cancel(): void };

type Options = {
  readonly service: SigningService;
  readonly documents: Parameters<SigningService['preSign']>[0];
  /** Waits for one SMS each time it is subscribed to, and gives the code in it. */
  readonly smsCodes: Observable<string>;
  text(key: string): string;
  /** Takes over what the bank refuses to do; without it the customer reads it here. */
  onError?: ((errors: ServerErrorList) => void) | undefined;
};

/** In milliseconds. */
const pollInterval = 3500;
/** So long the customer waits for the reply to a signature before it is looked into. */
const patience = 10_000;

export class Confirmation {
  readonly steps = new BehaviorSubject<Step>({ name: 'asking' });
  /** What the customer enters, or the phone reads. */
  readonly code = new FormControl<string>();
  /** The bank's answer to the first request; missing until then. */
  data: PreSignData | undefined;
  private readonly work = new Subscription();
  private sms = Subscription.EMPTY;
  private signing = Subscription.EMPTY;

  constructor(private readonly options: Options) {}

  get step(): Step {
    return this.steps.value;
  }

  /** Has a code sent: the first one, or another while it is the customer's turn. */
  ask(): void {
    if (this.data && this.step.name !== 'entering') return;
    const { service, documents, smsCodes } = this.options;
    // The phone hands over only an SMS that is waited for when it comes.
    this.sms.unsubscribe();
    this.sms = smsCodes.subscribe((code) => this.code.setValue(code));
    this.work.add(this.sms);
    this.send('asking', service.preSign(documents, this.data?.contextId), {
      next: (reply) => {
        if (!reply.contextId && !this.data) return this.fail();
        this.data = { ...(this.data ?? reply), otpNumber: reply.otpNumber };
        this.go({ name: 'entering' });
      },
      error: (error) => {
        const errors = error instanceof ServerErrorList ? error : this.failure();
        if (this.data) this.goBack(errors);
        else this.refuse(errors);
      },
    });
  }

  /** Signs with the code, or with an empty text when none is needed. */
  sign(signData: string): void {
    if (this.step.name !== 'entering') return;
    this.signing = this.send('signing', this.options.service.sign(this.data?.contextId ?? '', signData), {
      next: ({ success, needRetry, acceptKey }) => {
        if (needRetry && !acceptKey) return this.check();
        if (success) return this.go({ name: 'done' });
        this.code.setValue(undefined);
        this.goBack(this.failure('invalidSign', 'confirmOperation.error.notConfirm'));
      },
      error: (error) => {
        if (isRefusal(error)) this.refuse(error);
        // The request may still be on its way to the bank.
        else this.check(pollInterval);
      },
    });
    this.signing.add(timer(patience).subscribe(() => this.check()));
  }

  /** Leaves off waiting for the reply to a signature, and asks for the document's state until it is final. */
  check(delay = 0): void {
    if (this.step.name !== 'signing') return;
    this.go({ name: 'checking' });
    const state = this.options.service.signingState(this.data?.contextId ?? '').pipe(
      map((state) => this.outcome(state)),
      // A request that fails says nothing of the document either.
      retry({ delay: pollInterval }),
    );
    this.work.add(
      timer(delay)
        .pipe(concatMap(() => state))
        .subscribe((step) => this.go(step)),
    );
  }

  /** Nothing is asked of the bank any more. */
  end(): void {
    this.work.unsubscribe();
    this.steps.complete();
  }

  /** Throws while the state isn't final. */
  private outcome({ needRetry, success, externalHandling, acceptKey, reason }: SigningState): Step {
    if (needRetry) throw new NeedRetry();
    if (success || externalHandling) return { name: 'done' };
    // While the bank still has the code before it, the document can become signed.
    if (!this.signing.closed) throw new NeedRetry();
    if (success === false) {
      return { name: 'failed', errors: this.failure('timeout', 'confirmOperation.error.responseTimeout', reason) };
    }
    // Some servers leave out that it went well; the key says that this one waits for something.
    if (acceptKey) throw new NeedRetry();
    return { name: 'done' };
  }

  /** A reply that never comes, since the session is lost, ends the confirmation. */
  private send<T>(
    name: 'asking' | 'signing',
    request: Observable<T>,
    answer: { next(reply: T): void; error(error: unknown): void },
  ): Subscription {
    this.go({ name });
    const complete = () => {
      if (this.step.name === name) this.fail();
    };
    const sent = request.subscribe({ ...answer, complete });
    this.work.add(sent);
    return sent;
  }

  private refuse(errors: ServerErrorList): void {
    if (this.options.onError) this.options.onError(errors);
    else this.goBack(errors);
  }

  /** To another attempt, if there can be one. */
  private goBack(list: ServerErrorList): void {
    const otherwise = this.options.text('loginConfirm.failed');
    const errors = list.map((error) => new FormError({ ...error, message: error.message ?? otherwise }));
    this.go({ name: this.data && this.step.name !== 'checking' ? 'entering' : 'failed', errors });
  }

  private fail(): void {
    this.go({ name: 'failed', errors: this.failure() });
  }

  private failure(code = 'notSigned', key = 'loginConfirm.failed', message = this.options.text(key)): ServerErrorList {
    return new ServerErrorList(new FormError({ code, message }));
  }

  private go(step: Step): void {
    if (step.name === 'done' || step.name === 'failed') this.work.unsubscribe();
    this.steps.next(step);
  }
}
