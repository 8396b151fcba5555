// The mails that the service would send. They stay here, and a page of the service shows them with their links.
import type { Store, StoredRecord } from './store.ts';

export interface Mail extends StoredRecord {
  to: string;
  subject: string;
  text: string;
  /** What the mail's button opens: a place in the application, such as "/verify-email/callback?token=…". */
  link: string;
  linkLabel: string;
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
