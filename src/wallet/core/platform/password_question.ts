// How the customer is asked for the password of a key: on a page of the module, which the host may have to open.

type Question = {
  /** The crypto SDK's user whose password is wanted. A new key has its own before it is the wallet's. */
  readonly userId: string;
  readonly answer: Promise<boolean>;
  /** Set when the host is to open the page. */
  readonly hostAskedAt: number | undefined;
};

/** In milliseconds. */
const hostOpensWithin = 10_000;

export interface PasswordPage {
  /** The customer is in the host's own screens. */
  readonly isInHost: boolean;
  readonly isOpen: boolean;
  /** Ends with false when it is left without the password. */
  open(): Promise<boolean>;
  /** Has the host open it. Fails when it can't. */
  openFromHost(): Promise<unknown>;
  /** Under another page nobody answers it: what waits for it ends, and nothing was tried. Tells whether there was one. */
  closeCovered(): boolean;
}

export class PasswordQuestion {
  /** Ends the wait for the page that the host was asked for. Further answers do nothing. */
  answerHost: (isGiven: boolean) => void = () => {};
  private question: Question | undefined;

  constructor(private readonly page: PasswordPage) {}

  /** The crypto SDK's user whose password is wanted now. */
  get userId(): string | undefined {
    return this.question?.userId;
  }

  /** One question does for all who wait for the same key, as long as the customer can answer it. */
  async ask(userId: string): Promise<boolean> {
    const { question } = this;
    const isAsked = question?.userId === userId && !this.page.closeCovered() && !this.isUnheard(question);
    return isAsked ? question.answer : this.begin(userId);
  }

  /** While the customer is in the host's own screens, the host opens the password page; else the module does. */
  private begin(userId: string): Promise<boolean> {
    this.answerHost(false);
    const { isInHost } = this.page;
    const answer = isInHost ? this.askHost() : this.page.open();
    const question = { userId, answer, hostAskedAt: isInHost ? Date.now() : undefined };
    this.question = question;
    return answer.finally(() => {
      if (this.question === question) this.question = undefined;
    });
  }

  private askHost(): Promise<boolean> {
    return new Promise((resolve) => {
      this.answerHost = resolve;
      this.page.openFromHost().catch(() => resolve(false));
    });
  }

  /** The host has opened no page for it, and won't any more. */
  private isUnheard({ hostAskedAt }: Question): boolean {
    const { isInHost, isOpen } = this.page;
    if (hostAskedAt === undefined || isOpen) return false;
    return !isInHost || Date.now() - hostAskedAt > hostOpensWithin;
  }
}
