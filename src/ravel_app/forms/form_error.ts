// Errors of a form, found by the server, by a service or by the page's own checks.

type FormErrorFields = {
  /** Identifies the text that the customer reads. */
  readonly code: string;
  /** ID of the form field. Missing or "common" if the error concerns the whole page. */
  readonly field?: string;
  /** Shown if there is no text for the code. */
  readonly message?: string;
  /** Values for the numbered placeholders in the text. */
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
    // An empty message, which some servers send, counts as missing. If it were shown, the customer wouldn't see that
    // something has failed.
    this.message = message || undefined;
    this.args = args;
  }

  toString(): string {
    const { code, field = null, message = null, args } = this;
    return `FormError{code: ${code}, field: ${field}, message: ${message}, args: ${args ? `[${args.join(', ')}]` : null}}`;
  }
}

/**
 * The errors of a failed operation. The operation throws this list, or its observable fails with it. `code`, `field`
 * and `message` are those of the first error.
 */
export class ServerErrorList extends Array<FormError> {
  /** Makes `map` and `filter` return plain arrays. */
  static override get [Symbol.species]() {
    return Array;
  }

  constructor(...errors: FormError[]) {
    super();
    this.push(...errors);
  }

  /** Empty if the server has rejected the request without giving a reason. */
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
