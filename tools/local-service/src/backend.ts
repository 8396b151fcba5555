// What every service of this process builds on, handed to it when its routes are registered.
import type { ConnectRouter } from '@connectrpc/connect';
import type { Access } from './frame/access.ts';
import type { EventHub } from './frame/event-hub.ts';
import type { Failures } from './frame/failures.ts';
import type { Mailbox } from './frame/mailbox.ts';
import type { OneTimeTokens } from './frame/one-time-tokens.ts';
import type { Sessions } from './frame/sessions.ts';
import type { Store } from './frame/store.ts';
import type { Timers } from './frame/timers.ts';
import type { WebRoute } from './frame/web-route.ts';
import type { PodHost } from './pods/pod-host.ts';
import type { Relay } from './pods/relay.ts';
import type { DemoWorld } from './seed/demo-world.ts';

export interface Backend {
  /** Where this service is reached, such as "http://127.0.0.1:9400". */
  readonly address: string;
  readonly store: Store;
  readonly sessions: Sessions;
  readonly tokens: OneTimeTokens;
  readonly access: Access;
  readonly events: EventHub;
  readonly failures: Failures;
  /** For work that has to wait a while: it never outlives the service. */
  readonly timers: Timers;
  readonly mails: Mailbox;
  /** Starts, ends and steers pods; `onChange` reports every change of them. */
  readonly pods: PodHost;
  readonly relay: Relay;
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
  /** Runs once the service listens, and gives back how to end what it began: a schedule, a driver. */
  start?(backend: Backend): () => void;
}
