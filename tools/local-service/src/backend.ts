// What every service of this process builds on, handed to it when its routes are registered.
import type { ConnectRouter } from '@connectrpc/connect';
import type { Access } from './frame/access.ts';
import type { EventHub } from './frame/event-hub.ts';
import type { Mailbox } from './frame/mailbox.ts';
import type { Sessions } from './frame/sessions.ts';
import type { Store } from './frame/store.ts';
import type { WebRoute } from './frame/web-route.ts';
import type { DemoWorld } from './seed/demo-world.ts';

export interface Backend {
  /** Where this service is reached, such as "http://127.0.0.1:9400". */
  readonly address: string;
  readonly store: Store;
  readonly sessions: Sessions;
  readonly access: Access;
  readonly events: EventHub;
  readonly mails: Mailbox;
  log(line: string): void;
}

/** One file in `services/`, registered in `service-table.ts`. */
export interface Service {
  /** Answers the service's methods. */
  routes?(router: ConnectRouter, backend: Backend): void;
  /** Pages and files beside the methods: a sign-in page, an upload. */
  web?(backend: Backend): WebRoute[];
  /** Fills a new data file; runs in the order of the table. */
  seed?(backend: Backend, world: DemoWorld): void;
}
