// The route for payments by QR code opens no page. Instead, the host scans the code and opens the next page itself.
import { defer, map, type Observable, timer } from 'rxjs';
import { NativeService } from '~/morvel_core/native_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { CheckGuardResult, LayoutGuard } from '~/ravel_app/router/page_router';

/**
 * Milliseconds for which the guard stays pending. Meanwhile the page ignores taps. Otherwise a second tap would open
 * another scanner before the first one covers the module.
 */
const scannerDelay = 1000;

export const paymentQrGuard: LayoutGuard = {
  checkGuard: (): Observable<CheckGuardResult> =>
    defer(() => {
      Injector.get(NativeService).callMethod('scanQr');
      return timer(scannerDelay).pipe(map(() => ({ canActivate: false })));
    }),
};
