// How a call of the crypto SDK fails: with the SDK's status, as the wallet names it to the customer and to itself.

/** The statuses that mean the same in every call. */
export const SdkStatus = { success: 0, passwordNeeded: -198, timedOut: 52 } as const;

export class CbrpmError extends Error {
  override name = 'CbrpmError';
  /** The status as eight hexadecimal digits: "0xFFFFFF3A" for -198. */
  readonly code: string;

  constructor(readonly status: number) {
    const code = `0x${(status >>> 0).toString(16).toUpperCase().padStart(8, '0')}`;
    super(`Ошибка криптографического модуля ${status}(${code})`);
    this.code = code;
  }
}
