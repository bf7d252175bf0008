// One-time codes out of the customer's incoming SMS, so that they needn't be typed.
import { Observable, share } from 'rxjs';
import type { HostPort } from '~/host/host_port';

export class OtpHandler {
  /** The wait that the phone is busy with: it has room for one. */
  private current: object | undefined;

  constructor(private readonly port: HostPort) {}

  /**
   * Waits for one SMS, with the customer's consent, from the first subscription to the last one's end, and gives the
   * code in it. It never ends or fails by itself: without a code the customer types it.
   */
  receiveOTP(): Observable<string> {
    return new Observable<string>((subscriber) => {
      const wait = {};
      this.current = wait;
      // No time limit: the SMS may never come.
      this.port.call('otp_pellmore', 'receive').then(
        (text) => {
          const [code] = String(text ?? '').match(/\d{4,6}/) ?? [];
          if (code) subscriber.next(code);
        },
        () => {},
      );
      return () => {
        // A later wait has taken its place already.
        if (this.current !== wait) return;
        this.port.call('otp_pellmore', 'stop').catch(() => {});
      };
    }).pipe(share());
  }
}
