// Reads one-time codes from incoming SMS, so that the customer needn't type them.
import { Observable, share } from 'rxjs';
import type { HostPort } from '~/host/host_port';

export class OtpHandler {
  /**
   * Identifies the latest wait for an SMS. The host supports only one wait at a time: a new wait ends the previous one.
   */
  private latestWait: object | undefined;

  constructor(private readonly port: HostPort) {}

  /**
   * Waits for the next SMS and emits the code in it, if the customer allows the module to read the SMS. The first four
   * to six digits in a row count as the code, even if they are an amount. The wait starts with the first subscriber and
   * stops when the last one unsubscribes. The observable never completes or fails: if no code comes, the customer types
   * it.
   */
  receiveOTP(): Observable<string> {
    return new Observable<string>((subscriber) => {
      const wait = {};
      this.latestWait = wait;
      // This call has no timeout, because the SMS may never come.
      this.port.call('otp_pellmore', 'receive').then(
        (text) => {
          const [code] = String(text ?? '').match(/\d{4,6}/) ?? [];
          if (code) subscriber.next(code);
        },
        () => {},
      );
      return () => {
        // If a later wait has replaced this one, `stop` would end the later wait.
        if (this.latestWait !== wait) return;
        this.port.call('otp_pellmore', 'stop').catch(() => {});
      };
    }).pipe(share());
  }
}
