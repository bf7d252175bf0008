// How something ends that the customer has set going. While they are on its page, that tells them; wherever else they are by
// then, a card over the page does, and the host in its own screens.
import { concatMap, filter, merge, NEVER, type Observable, Subscription, take } from 'rxjs';
import { CheckExpiresSessionService } from '~/morvel_core/check_expires_session';
import { NativeService } from '~/morvel_core/native_service';
import { SessionService } from '~/morvel_core/session/session_service';
import { sending } from '~/morvel_core/waiting/ask_again';
import { Injector } from '~/ravel_app/injector/injector';
import { Texts } from '~/ravel_app/localization/page_texts';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { OutcomeCard } from './outcome_card';
import { type Outcome, remember, type Undertaking } from './undertakings';

/** Time to read what a page shows, in milliseconds. */
export const readingTime = 1000;

/**
 * Accompanies one undertaking from before anything is sent. Whoever carries it out calls `leave` when the customer has left its
 * page, and ends it with one of these: `isRead` where the page tells the outcome, `tell` where it can't, `lose` when the session is
 * gone, `end` when nothing is to be said now. What wasn't read stays remembered, and `tellUnread` goes on with it.
 */
export class News {
  /** Those whose end isn't told yet. */
  static readonly open = new Set<News>();
  /** Those whose final word is on the screen. */
  static readonly told = new Set<News>();
  private readonly sessions = Injector.get(SessionService);
  private readonly session = this.sessions.current;
  private readonly memory: ReturnType<typeof remember>;
  /** What goes on only until it is told. */
  readonly work = new Subscription();
  private card = Subscription.EMPTY;

  /** Make it before anything is sent: from then on the phone remembers it. */
  constructor(public undertaking: Undertaking) {
    this.memory = remember(undertaking);
    News.open.add(this);
    if (this.isUnsent) this.work.add(sending.pipe(take(1)).subscribe(() => this.change(undefined)));
  }

  private get isUnsent(): boolean {
    return this.undertaking.outcome?.name === 'broken';
  }

  /** Somebody else has the phone by now. */
  get isTakenOver(): boolean {
    return this.sessions.current.customerId !== this.session.customerId;
  }

  /** Tells when the session is lost before anything was sent: nothing is to be sent any more then. */
  get cut(): Observable<unknown> {
    return this.sessions.ended.pipe(
      // Where somebody else signs in, what was begun before goes on.
      concatMap(async () => this.sessions.current),
      filter((current) => current === this.session && this.isUnsent),
    );
  }

  /**
   * The page tells it, or nothing has come of it. When the session ends before it could be read, or the host opens another page,
   * it is told elsewhere.
   */
  isRead(outcome?: Outcome): void {
    this.end();
    if (!outcome) {
      this.memory.forget();
      return;
    }
    this.change(outcome);
    // A back that is pressed now was meant for what stood there before.
    this.ignoreBack();
    const covered: Observable<unknown> = Injector.find(NativeService)?.pageOpened ?? NEVER;
    const late = merge(this.sessions.ended, covered).subscribe(async () => {
      clearTimeout(reading);
      late.unsubscribe();
      // The module leaves the screen first.
      await undefined;
      this.tell(outcome);
    });
    const reading = setTimeout(() => {
      late.unsubscribe();
      this.memory.forget();
    }, readingTime);
  }

  /** The customer has left its page. Who has pressed back twice gets to read this too. */
  leave(): void {
    if (!News.open.has(this)) return;
    this.tell({ name: 'running' });
    this.ignoreBack();
  }

  /** Nobody hears how it ends. The customer is told when they are back. */
  end(): void {
    if (!News.open.delete(this)) return;
    this.work.unsubscribe();
    this.card.unsubscribe();
  }

  /** The session was lost before the end was known. There is no page any more to say so, and the host does. */
  lose(): void {
    if (!News.open.has(this)) return;
    this.end();
    // Somebody has signed in since.
    if (this.sessions.current !== this.session) return;
    if (this.isUnsent) {
      this.tell({ name: 'broken' });
      return;
    }
    const text = findText('confirmOperation.error.sessionLost');
    Injector.find(NativeService)?.callMethod('errorToast', { text });
  }

  /** Takes the place of what was told before. */
  tell(outcome: Outcome): void {
    const isOver = outcome.name !== 'running';
    if (isOver) this.end();
    this.card.unsubscribe();
    // Who hears of the rest needn't hear of a part.
    if (outcome.name === 'done' && !this.undertaking.done && News.open.size + News.told.size > 0) {
      this.memory.forget();
      return;
    }
    const isKnown = outcome.name !== 'running' && outcome.name !== 'unknown';
    if (isKnown) this.change(outcome);
    // Without a navigator the module ends.
    if (!navigator() || this.isTakenOver) return;
    const { title, text = '', hostMethod } = this.wordsFor(outcome);
    const isInHost = !Injector.get(CheckExpiresSessionService).active;
    if (hostMethod && isInHost) {
      Injector.find(NativeService)?.callMethod(hostMethod, { text: `${title}\n${text}`.trim() });
    }
    // Nothing has changed, so whoever misses that does without.
    if (outcome.name === 'broken' && isInHost) {
      this.memory.forget();
      return;
    }
    this.show({ title, text, isOver });
    if (isKnown) this.keep();
    else this.card.add(this.sessions.begun.subscribe(() => this.card.unsubscribe()));
  }

  private change(outcome: Outcome | undefined): void {
    this.undertaking = { ...this.undertaking, outcome };
    this.memory.change(this.undertaking);
  }

  private ignoreBack(): void {
    navigator()?.ignoreBack(readingTime);
  }

  private wordsFor(outcome: Outcome) {
    const { done, unknown } = this.undertaking;
    const checking = findText('loginConfirm.checking');
    const refusal = { title: findText('loginConfirm.notDone'), hostMethod: 'errorToast' };
    const broken = { ...refusal, text: findText('confirmOperation.error.broken') };
    switch (outcome.name) {
      case 'running':
        return { title: checking, text: findText('confirmOperation.error.сonfirmationNotReceived') };
      case 'unknown':
        return { title: checking, text: unknown ?? findText('confirmOperation.error.unknown') };
      case 'done':
        return done ? { title: done, hostMethod: 'operationFinished' } : broken;
      case 'failed':
        return { ...refusal, text: outcome.reason ?? findText('loginConfirm.failed') };
      case 'broken':
        return broken;
    }
  }

  private show({ isOver, ...words }: { title: string; text: string; isOver: boolean }): void {
    const host = Injector.find(NativeService);
    const close = () => {
      this.card.unsubscribe();
      if (isOver) this.memory.forget();
    };
    const card = <OutcomeCard {...words} isOpen={!isOver} onClose={close} />;
    const remove = navigator()?.insertOverlay(card) ?? (() => {});
    host?.unread.add(remove);
    this.card = new Subscription(() => {
      remove();
      host?.unread.delete(remove);
      host?.leaveWhenBlank();
    });
  }

  /** It is still there when the same customer is back, and needn't be looked up. */
  private keep(): void {
    News.told.add(this);
    this.card.add(() => News.told.delete(this));
    const others = this.sessions.begun.pipe(filter(({ customerId }) => customerId !== this.session.customerId));
    this.card.add(others.subscribe(() => this.card.unsubscribe()));
  }
}

const navigator = () => Injector.find(NavigatorKey)?.stack.current;

/** Among those of the application: the card stands on no page. */
function findText(key: string): string {
  const shown = navigator();
  return String((shown && new Texts(shown).find(key)) ?? key);
}
