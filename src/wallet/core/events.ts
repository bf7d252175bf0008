// The events by which the wallet's lists learn that they are out of date.
export {};

declare module '~/ravel_app/event/event_service' {
  interface Events {
    afterUpdateRegistries: object;
    afterUpdateAutoPayments: object;
    afterUpdateNotification: object;
    afterUpdateClientAuth: object;
  }
}
