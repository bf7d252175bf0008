// The server could not be reached, or the connection broke.

export class SocketError extends Error {
  override name = 'SocketError';

  constructor(
    message: string,
    readonly host?: string,
  ) {
    super(message);
  }
}
