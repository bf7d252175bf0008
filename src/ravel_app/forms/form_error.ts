// What went wrong with a form: the errors of the server, of the services and of a page's own checks.

type FormErrorFields = {
  /** Names the text that the customer reads. */
  readonly code: string;
  /** The id of the form field; none, or "common", for the page as a whole. */
  readonly field?: string;
  /** Shown when no text is known for the code. */
  readonly message?: string;
  /** Values for the numbered placeholders of the text. */
  readonly args?: readonly unknown[];
};

export class FormError implements FormErrorFields {
  readonly code: string;
  readonly field: string | undefined;
  readonly message: string | undefined;
  readonly args: readonly unknown[] | undefined;

  constructor({ code, field, message, args }: FormErrorFields) {
    this.code = code;
    this.field = field;
    // Some servers send an empty one. Nobody would read then that something has failed.
    this.message = message || undefined;
    this.args = args;
  }

  toString(): string {
    const { code, field = null, message = null, args } = this;
    return `FormError{code: ${code}, field: ${field}, message: ${message}, args: ${args ? `[${args.join(', ')}]` : null}}`;
  }
}

/** What a failed operation throws, or ends its observable with: a list that also answers for its first error. */
export class ServerErrorList extends Array<FormError> {
  /** What `map` and `filter` give is a plain list. */
  static override get [Symbol.species]() {
    return Array;
  }

  constructor(...errors: FormError[]) {
    super();
    this.push(...errors);
  }

  /** Empty when the server has refused without a reason. */
  get code(): string {
    return this[0]?.code ?? '';
  }

  get field(): string | undefined {
    return this[0]?.field;
  }

  get message(): string | undefined {
    return this[0]?.message;
  }
}
