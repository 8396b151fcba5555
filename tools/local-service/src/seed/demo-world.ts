// Who lives in the demonstration data; every service hangs its own examples on these people and places.
import type { OrganizationRecord, UserRecord } from '../records/accounts.ts';

export interface DemoWorld {
  /** The organisation that looks lived in. */
  org: OrganizationRecord;
  /** The one you sign in as: its owner. */
  owner: UserRecord;
  /** Everybody in `org`, the owner first. */
  people: UserRecord[];
  /** A second organisation, for switching and for rights. */
  otherOrg: OrganizationRecord;
  /** A member of `org` without further rights, and the owner of `otherOrg`. */
  colleague: UserRecord;
  /** A moment that many minutes before the data was made, as the messages write time. */
  minutesAgo(minutes: number): string;
}
