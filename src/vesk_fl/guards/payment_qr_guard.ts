// The route for paying by QR code opens no page: the host scans the code and opens what follows itself.
import { defer, map, type Observable, timer } from 'rxjs';
import { NativeService } from '~/morvel_core/native_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { CheckGuardResult, LayoutGuard } from '~/ravel_app/router/page_router';

/** Until the scanner covers the module, a second tap asks for no other. */
const scannerOpens = 1000;

export const paymentQrGuard: LayoutGuard = {
  checkGuard: (): Observable<CheckGuardResult> =>
    defer(() => {
      Injector.get(NativeService).callMethod('scanQr');
      return timer(scannerOpens).pipe(map(() => ({ canActivate: false })));
    }),
};
