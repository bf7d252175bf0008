// Checks whether there are submissions, such as payments, whose outcome the customer hasn't read. Does so at the start
// of the module, when a customer signs in, and when the host opens a page.
import { filter, take } from 'rxjs';
import type { Device } from '~/host/device';
import type { CustomerService } from '~/morvel_core/customers/customer_service';
import { NativeService } from '~/morvel_core/native_service';
import type { SessionService } from '~/morvel_core/session/session_service';
import { hasStoredSubmissions } from '~/morvel_widgets/outcomes/submission_keys';
import type { EventService } from '~/ravel_app/event/event_service';
import { Injector } from '~/ravel_app/injector/injector';
import type { PostConstruct } from '~/ravel_app/injector/provider';

export class UnreadOutcomes implements PostConstruct {
  constructor(
    private readonly device: Device,
    private readonly events: EventService,
    private readonly sessions: SessionService,
    private readonly customers: CustomerService,
  ) {}

  postConstruct(): void {
    const hasUnread = () => hasStoredSubmissions(this.device.preferences);
    const announce = async (options: { onlyUnknown?: boolean } = {}) => {
      if (hasStoredSubmissions(this.device.preferences, options))
        (await import('./announce_unread_outcomes')).announceUnreadOutcomes(options);
    };
    this.sessions.begun.subscribe(() => announce());
    Injector.find(NativeService)?.pageOpened.subscribe(() => announce({ onlyUnknown: true }));
    // Outcomes can be announced only once it is known which customer is signed in. So if there are unread outcomes at
    // the start, load the customers immediately. Otherwise they would be loaded at the host's next call, which can come
    // much later.
    const started = this.events.getEvent('finishConfigLoad').pipe(take(1), filter(hasUnread));
    started.subscribe(() => this.customers.initialize().subscribe({ error: () => {} }));
  }
}
