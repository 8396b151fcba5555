// The users and organisations of the demonstration data, to which every service adds examples of its own.
import { createOrganization } from '../accounts/membership.ts';
import { addAccount, type NewAccount } from '../accounts/registration.ts';
import type { Backend } from '../backend.ts';
import { memberships, type OrganizationRecord, type Role, type UserRecord } from '../records/accounts.ts';

export interface DemoWorld {
  /** The organisation that looks lived in. */
  org: OrganizationRecord;
  /** The one you sign in as: its owner. */
  owner: UserRecord;
  /** All members of `org`, the owner first. */
  people: UserRecord[];
  /** A second organisation, for switching and for rights. */
  otherOrg: OrganizationRecord;
  /** A member of `org` without further rights, and the owner of `otherOrg`. */
  colleague: UserRecord;
  /** A moment that many minutes before the data was made, as the messages write time. */
  minutesAgo(minutes: number): string;
}

export const DEMO_EMAIL = 'mira@harbor.example';

const PEOPLE: { email: string; username: string; name: string; role: Role }[] = [
  { email: DEMO_EMAIL, username: 'mira', name: 'Mira Okafor', role: 'owner' },
  { email: 'jonas@harbor.example', username: 'jonas', name: 'Jonas Lindqvist', role: 'admin' },
  { email: 'priya@harbor.example', username: 'priya', name: 'Priya Raman', role: 'member' },
  { email: 'tomas@harbor.example', username: 'tomas', name: 'Tomás Ferreira', role: 'member' },
  { email: 'aiko@harbor.example', username: 'aiko', name: 'Aiko Tanaka', role: 'member' },
  { email: 'lena@harbor.example', username: 'lena', name: 'Lena Vogt', role: 'member' },
  { email: 'samir@harbor.example', username: 'samir', name: 'Samir Haddad', role: 'member' },
];

/** Signs in through a directory or an identity provider; see the SSO domains. */
const SSO_PEOPLE = [
  { email: 'nora@sso.example', username: 'nora', name: 'Nora Whitfield' },
  { email: 'emil@only-sso.example', username: 'emil', name: 'Emil Sorensen' },
];

export function buildDemoWorld(backend: Backend, passwordHash: string): DemoWorld {
  const now = Date.now();
  const minutesAgo = (minutes: number) => new Date(now - minutes * 60_000).toISOString();
  const settle = (person: NewAccount) =>
    addAccount(backend, { ...person, isEmailVerified: true }, passwordHash);
  const people = PEOPLE.map(settle);
  for (const person of SSO_PEOPLE) settle(person);
  const [owner, , , , , colleague] = people as [
    UserRecord,
    UserRecord,
    UserRecord,
    UserRecord,
    UserRecord,
    UserRecord,
  ];

  const org = createOrganization(backend, owner.id, {
    name: 'Harbor Labs',
    slug: 'harbor-labs',
    subscriptionPlan: 'team',
    seatCount: 12,
    createdAt: minutesAgo(400 * 1440),
  });
  for (const [index, person] of people.entries()) {
    if (index === 0) continue;
    memberships(backend.store).add({
      orgId: org.id,
      userId: person.id,
      role: PEOPLE[index]!.role,
      joinedAt: minutesAgo((300 - index * 30) * 1440),
    });
  }
  const otherOrg = createOrganization(backend, colleague.id, {
    name: 'Paper Boats',
    slug: 'paper-boats',
    createdAt: minutesAgo(60 * 1440),
  });
  // The owner of the first organisation is a plain member here, to try what that changes.
  memberships(backend.store).add({
    orgId: otherOrg.id,
    userId: owner.id,
    role: 'member',
    joinedAt: minutesAgo(20 * 1440),
  });
  // Without a plan, to try how one is chosen and paid for.
  createOrganization(backend, owner.id, {
    name: 'Low Tide',
    slug: 'low-tide',
    subscriptionPlan: '',
    subscriptionStatus: '',
    createdAt: minutesAgo(3 * 1440),
  });
  return { org, owner, people, otherOrg, colleague, minutesAgo };
}
