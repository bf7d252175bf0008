// Named events that connect services and pages without imports between them.
import { concatMap, filter, type Observable, Subject } from 'rxjs';

/**
 * The type of each event's data. Other files add their own events:
 * `declare module '~/ravel_app/event/event_service' { interface Events { updateWallet: object } }`
 */
export interface Events {
  /** Sent when the configuration is complete. */
  finishConfigLoad: object;
}
export type EventCode = keyof Events;
/** The last parameter of `next`: the event's data. It can be omitted if the event doesn't require any data. */
export type EventData<C extends EventCode> = object extends Events[C] ? [data?: Events[C]] : [data: Events[C]];

export class EventService {
  private readonly events = new Subject<{ readonly code: EventCode; readonly data: object }>();

  /** Sends the event to the current subscribers, asynchronously. Later subscribers don't receive it. */
  next<C extends EventCode>(code: C, ...[data]: EventData<C>): void {
    this.events.next({ code, data: data ?? {} });
  }

  /** Emits the data of each event with this code. */
  getEvent<C extends EventCode>(code: C): Observable<Events[C]> {
    return this.events.pipe(
      filter((event) => event.code === code),
      concatMap(async (event) => event.data as Events[C]),
    );
  }
}
