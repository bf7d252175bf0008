// Named events between services and pages that don't know each other.
import { concatMap, filter, type Observable, Subject } from 'rxjs';

/**
 * What each event says. The floors above add theirs:
 * `declare module '~/ravel_app/event/event_service' { interface Events { updateWallet: object } }`
 */
export interface Events {
  /** The configuration is complete. */
  finishConfigLoad: object;
}
export type EventCode = keyof Events;
/** An event with something to say can't be sent without it. */
export type EventData<C extends EventCode> = object extends Events[C] ? [data?: Events[C]] : [data: Events[C]];

export class EventService {
  private readonly events = new Subject<{ readonly code: EventCode; readonly data: object }>();

  /** The event reaches the present listeners, soon after this call. Later listeners never get it. */
  next<C extends EventCode>(code: C, ...[data]: EventData<C>): void {
    this.events.next({ code, data: data ?? {} });
  }

  /** The data of every event with this code. */
  getEvent<C extends EventCode>(code: C): Observable<Events[C]> {
    return this.events.pipe(
      filter((event) => event.code === code),
      concatMap(async (event) => event.data as Events[C]),
    );
  }
}
