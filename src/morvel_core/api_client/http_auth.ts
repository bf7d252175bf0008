// Ends the customer's session at the bank.
import { defaultIfEmpty, map, type Observable } from 'rxjs';
import { EventService } from '~/ravel_app/event/event_service';
import { ApiClient } from '~/ravel_app/http/api_client';
import { Injector } from '~/ravel_app/injector/injector';
import { UserCache } from '../caches/user_cache';
import { logoutPath } from './interceptor_bank_client';

export abstract class HttpAuth {
  abstract logout(): Observable<string>;
}

export class HttpAuthService extends HttpAuth {
  /** Gives "not_authorized" once nothing of the user is cached any more, also when the session had ended before. */
  logout(): Observable<string> {
    return Injector.get(ApiClient)
      .send('POST', logoutPath)
      .pipe(
        defaultIfEmpty(null),
        map(() => {
          Injector.get(UserCache).clear();
          Injector.get(EventService).next('changeServerState', { state: 'not_authorized' });
          return 'not_authorized';
        }),
      );
  }
}
