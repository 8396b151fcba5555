// The mails that the service would send. They stay here, and a page of the service shows them.
import type { Store, StoredRecord } from './store.ts';

export interface Mail extends StoredRecord {
  to: string;
  subject: string;
  text: string;
  /** Where the mail's link leads: a route of the application, and a page of this service under the same path. */
  route: string;
  sentAt: string;
}

export class Mailbox {
  readonly #store: Store;

  constructor(store: Store) {
    this.#store = store;
  }

  send(mail: Omit<Mail, 'id' | 'sentAt'>): void {
    this.#store.collection<Mail>('mails').add({ ...mail, sentAt: new Date().toISOString() });
  }

  newestFirst(): Mail[] {
    return this.#store.collection<Mail>('mails').all().reverse();
  }
}
