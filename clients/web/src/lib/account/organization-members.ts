// The members of the current organisation, for every screen that shows their names or offers them for a choice. They are
// fetched whenever such a screen opens; until the answer is there, it shows the former ones.

import type { OrganizationMember } from '@corvantile/schema/org';
import { useEffect } from 'react';
import { create } from 'zustand';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly } from '@/lib/requests/latest-only.ts';
import { currentOrgSlug, useCurrentOrg } from '@/lib/session/auth-store.ts';
import { registerOrgScopedReset } from '@/lib/workspace/org-scoped-resets.ts';
import { listMembers } from './organization-api.ts';

export interface OrganizationPerson {
  id: number;
  username: string;
  name: string;
  email: string;
  avatarUrl?: string;
}

export interface OrganizationMembers {
  members: readonly OrganizationPerson[];
  /** The first request is under way. */
  loading: boolean;
  /** The last request failed. */
  failed: boolean;
}

const NO_MEMBERS: OrganizationMembers = { members: [], loading: false, failed: false };
const useMembersStore = create<OrganizationMembers>()(() => NO_MEMBERS);
const requests = latestOnly();
let running: Promise<void> | undefined;

registerOrgScopedReset(() => {
  requests.dropAll();
  running = undefined;
  useMembersStore.setState(NO_MEMBERS, true);
});

function personOf({ userId, user }: OrganizationMember): OrganizationPerson[] {
  if (!user) return [];
  const { username, name, email, avatarUrl } = user;
  return [{ id: Number(userId), username, name, email, avatarUrl }];
}

async function fetchMembers(): Promise<void> {
  const turn = requests.start();
  useMembersStore.setState(({ members }) => ({ loading: members.length === 0, failed: false }));
  try {
    const { items } = await listMembers(currentOrgSlug());
    if (turn.accept()) useMembersStore.setState({ members: items.flatMap(personOf), loading: false });
  } catch (error) {
    console.error('Failed to fetch members:', error);
    if (turn.wanted()) useMembersStore.setState({ loading: false, failed: true });
  }
}

/** Joins a request that is under way. Never rejects. */
export function refetchOrganizationMembers(): Promise<void> {
  if (running) return running;
  const request = fetchMembers().finally(() => {
    if (running === request) running = undefined;
  });
  running = request;
  return request;
}

// Screens that opened while the service was out of reach have no members yet.
reconnectRegistry.register({
  name: 'organization:members',
  priority: 'low',
  fn() {
    if (useMembersStore.getState().failed) void refetchOrganizationMembers();
  },
});

/** `enabled`: whether the screen that shows them is open. */
export function useOrganizationMembers(enabled = true): OrganizationMembers {
  const orgSlug = useCurrentOrg()?.slug;
  useEffect(() => {
    if (enabled && orgSlug) void refetchOrganizationMembers();
  }, [enabled, orgSlug]);
  return useMembersStore();
}

export function nameOfPerson({ name, username }: Pick<OrganizationPerson, 'name' | 'username'>): string {
  return name || username;
}
