// Events that tell the wallet's lists to reload because something has changed.
export {};

declare module '~/ravel_app/event/event_service' {
  interface Events {
    afterUpdateRegistries: object;
    afterUpdateAutoPayments: object;
    afterUpdateNotification: object;
    afterUpdateClientAuth: object;
  }
}
