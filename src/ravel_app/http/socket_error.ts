// Thrown if the server can't be reached or the connection breaks.

export class SocketError extends Error {
  override name = 'SocketError';

  constructor(
    message: string,
    readonly host?: string,
  ) {
    super(message);
  }
}
