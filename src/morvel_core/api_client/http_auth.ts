// Ends the customer's session at the bank.
import { defaultIfEmpty, defer, map, type Observable } from 'rxjs';
import { SessionService } from '~/morvel_core/session/session_service';
import { EventService } from '~/ravel_app/event/event_service';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { logoutPath } from './interceptor_bank_client';

export abstract class HttpAuth {
  abstract logout(): Observable<string>;
}

export class HttpAuthService extends HttpAuth {
  /**
   * Ends the session at the bank and then emits "not_authorized", even if the bank had already ended the session. A
   * customer who signs in meanwhile stays signed in.
   */
  logout(): Observable<string> {
    return defer(() => {
      const sessions = Injector.get(SessionService);
      const session = sessions.newest;
      return Injector.get(ApiClient)
        .send('POST', logoutPath, { session })
        .pipe(
          defaultIfEmpty(null),
          map(() => {
            if (sessions.newest === session) {
              sessions.end();
              Injector.get(EventService).next('changeServerState', { state: 'not_authorized' });
            }
            return 'not_authorized';
          }),
        );
    });
  }
}
