// Asks the customer for a key's password on a page of the module. If the module isn't on the screen, the host opens
// that page.

type Question = {
  /** The crypto SDK's user whose password is needed. This user can hold a new key that isn't the wallet's key yet. */
  readonly userId: string;
  readonly answer: Promise<boolean>;
  /** The time at which the host was asked to open the page. Undefined if the module opens the page itself. */
  readonly hostAskedAt: number | undefined;
};

/** Milliseconds that the host has for opening the page. */
const hostTimeout = 10_000;

export interface PasswordPage {
  /** Whether the customer is on one of the host's own screens. */
  readonly isInHost: boolean;
  readonly isOpen: boolean;
  /** Opens the page. Resolves to whether the customer has entered the password. */
  open(): Promise<boolean>;
  /** Asks the host to open the page. Rejects if the host can't. */
  openFromHost(): Promise<unknown>;
  /**
   * Closes the password page if another page covers it, because the customer can't see the password page then. Calls to
   * the crypto SDK that wait for the password fail, as if the customer had declined to enter it. Returns whether the
   * password page was closed.
   */
  closeCovered(): boolean;
}

export class PasswordQuestion {
  /**
   * Reports the result of the password page that the host was asked to open: true if the customer has entered the
   * password, otherwise false. `ask` then resolves to this result. Only the first call has an effect.
   */
  answerHost: (isGiven: boolean) => void = () => {};
  private question: Question | undefined;

  constructor(private readonly page: PasswordPage) {}

  /** Id of the crypto SDK's user whose password the customer has to enter. */
  get userId(): string | undefined {
    return this.question?.userId;
  }

  /**
   * Resolves to whether the customer has entered the password. Several calls for the same key share one password page,
   * as long as the customer can still use that page.
   */
  async ask(userId: string): Promise<boolean> {
    const { question } = this;
    const isAsked = question?.userId === userId && !this.page.closeCovered() && !this.isIgnoredByHost(question);
    return isAsked ? question.answer : this.begin(userId);
  }

  /** Opens the password page. If the customer is on one of the host's own screens, the host has to open the page. */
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

  /** Whether the host was asked to open the page, but hasn't opened it and won't do so any more. */
  private isIgnoredByHost({ hostAskedAt }: Question): boolean {
    const { isInHost, isOpen } = this.page;
    if (hostAskedAt === undefined || isOpen) return false;
    return !isInHost || Date.now() - hostAskedAt > hostTimeout;
  }
}
