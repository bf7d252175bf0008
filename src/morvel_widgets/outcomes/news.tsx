// How something ends that the customer has set going. While they are on its page, that tells them; wherever else they are by
// then, a card over the page does, and the host in its own screens.
import { filter, Subscription } from 'rxjs';
import { CheckExpiresSessionService } from '~/morvel_core/check_expires_session';
import { NativeService } from '~/morvel_core/native_service';
import { SessionService } from '~/morvel_core/session/session_service';
import { Injector } from '~/ravel_app/injector/injector';
import { Texts } from '~/ravel_app/localization/page_texts';
import { NavigatorKey } from '~/ravel_app/router/navigator_key';
import { OutcomeCard } from './outcome_card';
import { remember, type Undertaking } from './undertakings';

export type Outcome =
  | { readonly name: 'running' | 'done' | 'unknown' }
  /** The bank has clearly not done it. */
  | { readonly name: 'failed'; readonly reason?: string | undefined };

/** Time to read what a page shows, in milliseconds. */
export const readingTime = 1000;

export class News {
  /** Those whose end isn't told yet. */
  static readonly open = new Set<News>();
  /** Those whose final word is on the screen. */
  static readonly told = new Set<News>();
  private readonly sessions = Injector.get(SessionService);
  private readonly session = this.sessions.current;
  private readonly forget: () => void;
  /** What goes on only until it is told. */
  readonly work = new Subscription();
  private card = Subscription.EMPTY;

  /** Make it before anything is sent: from then on the phone remembers it. */
  constructor(readonly undertaking: Undertaking) {
    this.forget = remember(undertaking);
    News.open.add(this);
  }

  /** The page tells it, or nothing has come of it. When the session ends before it could be read, it is told elsewhere. */
  isRead(outcome?: Outcome): void {
    this.end();
    if (!outcome) {
      this.forget();
      return;
    }
    // A back that is pressed now was meant for what stood there before.
    this.ignoreBack();
    const late = this.sessions.ended.subscribe(async () => {
      clearTimeout(reading);
      late.unsubscribe();
      // The module leaves the screen first.
      await undefined;
      this.tell(outcome);
    });
    const reading = setTimeout(() => {
      late.unsubscribe();
      this.forget();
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
    const text = 'Сеанс завершен. Войдите снова и проверьте, выполнена ли операция.';
    Injector.find(NativeService)?.callMethod('errorToast', { text });
  }

  /** Takes the place of what was told before. */
  tell(outcome: Outcome): void {
    const isOver = outcome.name !== 'running';
    if (isOver) this.end();
    this.card.unsubscribe();
    const key = Injector.find(NavigatorKey);
    // Somebody else has the phone by now, or the module ends.
    if (!key || this.sessions.current.customerId !== this.session.customerId) return;
    const navigator = key.current.current;
    if (!navigator) {
      // The module has just started, and isn't drawn yet.
      setTimeout(() => this.tell(outcome), 50);
      return;
    }
    const texts = new Texts(navigator);
    const { title, text = '', hostMethod } = this.wordsFor(outcome, (key) => String(texts.find(key) ?? key));
    this.show({ title, text, isOver });
    if (outcome.name === 'done' || outcome.name === 'failed') this.keep();
    else this.card.add(this.sessions.begun.subscribe(() => this.card.unsubscribe()));
    if (hostMethod && !Injector.get(CheckExpiresSessionService).active) {
      Injector.find(NativeService)?.callMethod(hostMethod, { text: `${title}\n${text}`.trim() });
    }
  }

  private ignoreBack(): void {
    Injector.find(NavigatorKey)?.current.current?.ignoreBack(readingTime);
  }

  private wordsFor(outcome: Outcome, find: (key: string) => string) {
    const { done: title, unknown } = this.undertaking;
    const checking = find('loginConfirm.checking');
    switch (outcome.name) {
      case 'running':
        return { title: checking, text: find('confirmOperation.error.сonfirmationNotReceived') };
      case 'unknown':
        return { title: checking, text: unknown ?? find('confirmOperation.error.unknown') };
      case 'done':
        if (title) return { title, hostMethod: 'operationFinished' };
        return this.refusal(find, find('confirmOperation.error.broken'));
      case 'failed':
        return this.refusal(find, outcome.reason);
    }
  }

  private refusal(find: (key: string) => string, text = find('loginConfirm.failed')) {
    return { title: find('loginConfirm.notDone'), text, hostMethod: 'errorToast' };
  }

  private show({ isOver, ...words }: { title: string; text: string; isOver: boolean }): void {
    const host = Injector.find(NativeService);
    const close = () => {
      this.card.unsubscribe();
      if (isOver) this.forget();
    };
    const card = <OutcomeCard {...words} isOpen={!isOver} onClose={close} />;
    const remove = Injector.get(NavigatorKey).currentState.insertOverlay(card);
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
