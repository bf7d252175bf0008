// Named events between services and pages that don't know each other.
import { concatMap, filter, type Observable, Subject } from 'rxjs';

export type EventData = { readonly [key: string]: unknown };
export type Event = { readonly code: string; readonly data: EventData };

export class EventService {
  private readonly events = new Subject<Event>();

  /** Reaches those who listen now, soon after this call; nobody gets it later. */
  next(code: string, data: EventData = {}): void {
    this.events.next({ code, data });
  }

  /** The data of every event with this code. */
  getEvent(code: string): Observable<EventData> {
    return this.events.pipe(
      filter((event) => event.code === code),
      concatMap(async (event) => event.data),
    );
  }
}
