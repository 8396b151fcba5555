// The organisation's channels, the open one, and the actions on channels.

import { getChannelState } from '@corvantile/desktop-adapter/service-registry.ts';
import { PatchChannelMemberCountRequestSchema } from '@corvantile/schema/channel_state';
import type {
  CachedChannel,
  CachedChannelMember,
  CachedMessagePreview,
} from '@corvantile/state/channel/channel-records.ts';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { create } from 'zustand';
import { loadFailureText } from '@/lib/errors/api-error.ts';
import { serviceChange } from '@/lib/errors/service-change.ts';
import { reconnectRegistry } from '@/lib/realtime/reconnect-registry.ts';
import { latestOnly, whileOrgStays } from '@/lib/requests/latest-only.ts';
import { repeatedRequest } from '@/lib/requests/repeated-request.ts';
import { id64, optionalId64 } from '@/lib/requests/service-call.ts';
import { type FetchFailures, type FetchOptions, shownFetch } from '@/lib/requests/shown-fetch.ts';
import { currentOrgSlug, readCurrentUser } from '@/lib/session/auth-store.ts';
import { forgetWithOrganization } from '@/lib/workspace/organization-records.ts';
import {
  archiveChannel,
  type ChannelChanges,
  createChannel,
  dispatchInsertChannel,
  getChannel,
  getChannelRaw,
  inviteChannelMembers,
  joinChannel,
  joinChannelPod,
  leaveChannel,
  leaveChannelPod,
  listChannelMembersRaw,
  listChannelsRaw,
  unarchiveChannel,
  updateChannel,
} from './channel-client.ts';
import { useChannelMessageStore } from './channel-message-store.ts';

export interface NewChannel {
  name: string;
  description?: string;
  document?: string;
  repositoryId?: number;
  ticketSlug?: string;
  /** "public" or "private". */
  visibility?: string;
  memberIds?: number[];
}

export interface ChannelState {
  /**
   * Channels, members and pods are kept in the channel state, which zustand doesn't watch. Code
   * that changes them raises this counter so that the selectors read them again.
   */
  _tick: number;
  /** The list was fetched at least once: if it is empty, there are no channels. */
  fetched: boolean;
  loading: boolean;
  channelLoading: boolean;
  error: string | null;
  failures: FetchFailures<'list'>;
  /**
   * Set by `setSelectedChannelId` only. `setCurrentChannel` changes a separate value in the
   * channel state and leaves this one as it is.
   */
  selectedChannelId: number | null;
  /** The channel whose members could not be fetched by the last request. */
  membersFailedOf: number | null;
  searchQuery: string;
  showArchived: boolean;

  /** Opens a channel: the version of the list is shown at once, and a new one is fetched. */
  setSelectedChannelId(id: number | null): void;
  setSearchQuery(query: string): void;
  setShowArchived(show: boolean): void;
  fetchChannels(options?: FetchOptions & { includeArchived?: boolean }): Promise<void>;
  fetchChannel(id: number): Promise<void>;
  /** In the background. Never rejects. */
  fetchMembers(channelId: number): Promise<void>;
  createChannel(data: NewChannel, draftId?: string): Promise<CachedChannel>;
  updateChannel(id: number, data: ChannelChanges): Promise<CachedChannel>;
  archiveChannel(id: number): Promise<void>;
  unarchiveChannel(id: number): Promise<void>;
  /** For a pod. The next two are for the current user. */
  joinChannel(channelId: number, podKey: string): Promise<void>;
  leaveChannel(channelId: number, podKey: string): Promise<void>;
  joinUserChannel(channelId: number): Promise<void>;
  leaveUserChannel(channelId: number): Promise<void>;
  inviteMembers(channelId: number, userIds: number[]): Promise<void>;
  /**
   * `delta` is added to the count and may be negative: 1 for a join, -1 for a leave, 3 after
   * inviting three users.
   */
  patchChannelMemberCount(channelId: number, delta: number): void;
  /** Sets the channel that this window shows. New messages there don't count as unread. */
  setCurrentChannel(id: number | null): void;
  clearError(): void;
}

export const useChannelStore = create<ChannelState>()((set, get) => {
  const fetchList = shownFetch(set, { what: 'list', flag: 'loading', fallback: 'Failed to fetch channels' });
  // Tells which call of `fetchChannel` is the newest. Only the newest may switch off
  // `channelLoading`.
  const singles = latestOnly();
  const tick = () => set((state) => ({ _tick: state._tick + 1 }));

  const change = serviceChange(set);

  /** Puts a channel into the state, unless the user has changed the organisation meanwhile. */
  const insert = (channel: CachedChannel, wanted: () => boolean) => {
    // Callers create `wanted` before their first request. Created after the reply, it could not
    // notice a change of organisation during the request, and the channel would land in the wrong
    // list.
    if (!wanted()) return;
    dispatchInsertChannel(channel);
    tick();
  };

  /**
   * Changes a channel and fetches it again. `known` overrides the fetched fields. Resolves even if the fetch fails, since the
   * change has succeeded.
   */
  const changeAndRefetch = (
    fallback: string,
    id: number,
    work: (orgSlug: string) => Promise<unknown>,
    known: Partial<CachedChannel> = {},
  ) =>
    change(fallback, async () => {
      // Both are taken before the work starts, so the change and the fetch after it use the same
      // organisation even if the user switches in between.
      const wanted = whileOrgStays();
      const orgSlug = currentOrgSlug();
      await work(orgSlug);
      // A failed fetch is only logged, and the cached channel takes its place. When archiving,
      // that copy may still have `is_archived: false`, and `known` then sets it to true. If the
      // channel isn't cached either, nothing is inserted.
      const fresh = await getChannel(orgSlug, id).catch((error: unknown) => {
        console.warn('Failed to read a changed channel again:', error);
        return getChannelState().cache.channel(id);
      });
      // `known` is spread last so that it wins over both the fetched and the cached fields.
      if (fresh) insert({ ...fresh, ...known }, wanted);
    });

  const members = repeatedRequest(async (channelId: number) => {
    const wanted = whileOrgStays();
    try {
      const reply = await listChannelMembersRaw(currentOrgSlug(), channelId);
      // A reply for the previous organisation is dropped without touching the members or the
      // failure mark.
      if (!wanted()) return;
      getChannelState().apply_fetched_members(id64(channelId), reply);
      // The tick and the cleared mark go into one update, so no component renders the new members
      // together with the old failure.
      set((state) => ({ _tick: state._tick + 1, membersFailedOf: null }));
    } catch (error) {
      console.warn('Failed to fetch channel members:', error);
      // Holds one channel id, not a set: a failure for channel 7 replaces an earlier one for
      // channel 5, and a success for any channel clears it.
      if (wanted()) set({ membersFailedOf: channelId });
    }
  });

  /** The event about the user's own membership may come late. */
  const refetchList = () => get().fetchChannels({ includeArchived: true, silent: true });

  return {
    _tick: 0,
    fetched: false,
    loading: false,
    channelLoading: false,
    error: null,
    failures: {},
    selectedChannelId: null,
    membersFailedOf: null,
    searchQuery: '',
    showArchived: false,

    setSelectedChannelId(id) {
      set({ selectedChannelId: id });
      // The channel state has to know the selection before the tick, because the tick makes
      // components read from it.
      getChannelState().select_channel(id);
      tick();
      if (id === null) return;
      // Unread counts are read through the message store, whose selectors don't run on this
      // store's `_tick`. Its own unread tick makes them look again after the selection.
      useChannelMessageStore.setState((state) => ({ _unreadTick: state._unreadTick + 1 }));
      // Not awaited, so the cached version shows meanwhile. `fetchChannel` catches its own
      // failures and puts them into `error`, so no rejection is lost here.
      void get().fetchChannel(id);
    },
    setSearchQuery: (searchQuery) => set({ searchQuery }),
    setShowArchived: (showArchived) => set({ showArchived }),

    fetchChannels: ({ includeArchived, ...options } = {}) =>
      fetchList(
        options,
        () => listChannelsRaw(currentOrgSlug(), { includeArchived }),
        (reply) => {
          getChannelState().apply_fetched_channels(reply);
          // Set along with every fetched list, and null when no user is known.
          getChannelState().set_current_user_id(optionalId64(readCurrentUser()?.id) ?? null);
          // `fetched` is set only after the reply has been applied, so an empty list with
          // `fetched` true really means that there are no channels.
          set((state) => ({ fetched: true, _tick: state._tick + 1 }));
        },
      ),

    async fetchChannel(id) {
      // Two separate checks: `wanted` decides whether the reply may be stored, `turn` who ends the
      // loading flag. A late reply for a channel opened earlier is still stored, since it belongs
      // to the same organisation.
      const turn = singles.start();
      const wanted = whileOrgStays();
      set({ channelLoading: true, error: null });
      try {
        const reply = await getChannelRaw(currentOrgSlug(), id);
        if (!wanted()) return;
        getChannelState().apply_fetched_channel(reply);
        tick();
      } catch (error) {
        if (wanted()) set({ error: loadFailureText(error, 'Failed to fetch channel') });
      } finally {
        // If channel 5 is opened and then channel 7, the end of the request for 5 leaves the flag
        // on, because 7 is still loading. This also runs after the early return above, so a change
        // of organisation doesn't leave the flag stuck.
        if (turn.newest()) set({ channelLoading: false });
      }
    },

    fetchMembers: members.ask,

    createChannel(data, draftId) {
      set({ error: null });
      return change('Failed to create channel', async () => {
        const wanted = whileOrgStays();
        const input = {
          name: data.name,
          description: data.description,
          document: data.document,
          repository_id: data.repositoryId,
          ticket_slug: data.ticketSlug,
          visibility: data.visibility,
          member_ids: data.memberIds,
        };
        const channel = await createChannel(currentOrgSlug(), input, draftId);
        insert(channel, wanted);
        // The caller gets the channel even if the organisation has changed and `insert` has
        // skipped it.
        return channel;
      });
    },

    updateChannel: (id, data) =>
      change('Failed to update channel', async () => {
        const wanted = whileOrgStays();
        const channel = await updateChannel(currentOrgSlug(), id, data);
        // The reply already holds the updated channel, so unlike `changeAndRefetch` this needs no
        // second request.
        insert(channel, wanted);
        return channel;
      }),

    archiveChannel: (id) =>
      changeAndRefetch('Failed to archive channel', id, (org) => archiveChannel(org, id), {
        is_archived: true,
      }),
    unarchiveChannel: (id) =>
      changeAndRefetch('Failed to unarchive channel', id, (org) => unarchiveChannel(org, id), {
        is_archived: false,
      }),
    // No `known` fields here or for leaving: if the fetch fails after the change, the cached
    // channel is put back as it was.
    joinChannel: (id, podKey) =>
      changeAndRefetch('Failed to join channel', id, (org) => joinChannelPod(org, id, podKey)),
    leaveChannel: (id, podKey) =>
      changeAndRefetch('Failed to leave channel', id, (org) => leaveChannelPod(org, id, podKey)),

    joinUserChannel: (channelId) =>
      change('Failed to join channel', async () => {
        await joinChannel(currentOrgSlug(), channelId);
        // The count changes at once, before the list is fetched, so the user doesn't wait for a
        // second request to see the effect.
        get().patchChannelMemberCount(channelId, 1);
        await refetchList();
      }),
    leaveUserChannel: (channelId) =>
      change('Failed to leave channel', async () => {
        await leaveChannel(currentOrgSlug(), channelId);
        get().patchChannelMemberCount(channelId, -1);
        await refetchList();
      }),

    inviteMembers: (channelId, userIds) =>
      change('Failed to invite members', async () => {
        const wanted = whileOrgStays();
        await inviteChannelMembers(currentOrgSlug(), channelId, userIds);
        // After a change of organisation, neither the count nor the members are touched, but the
        // invitation itself has gone through.
        if (!wanted()) return;
        get().patchChannelMemberCount(channelId, userIds.length);
        // A failure here is recorded in `membersFailedOf` and doesn't reject, so it can't make a
        // successful invitation look failed.
        await get().fetchMembers(channelId);
      }),

    patchChannelMemberCount(channelId, delta) {
      const request = encodeMessage(PatchChannelMemberCountRequestSchema, {
        channelId: id64(channelId),
        delta,
      });
      // The promise isn't awaited: the tick follows directly, and components read the count from
      // the channel state at that moment.
      void getChannelState().patch_channel_member_count(request);
      tick();
    },

    setCurrentChannel(id) {
      getChannelState().set_current_channel(id);
      tick();
    },

    clearError: () => set({ error: null }),
  };
});

export function useChannels(): readonly CachedChannel[] {
  // The selector ignores the store's own state and reads the channel state. It runs on every store
  // update, but the component renders again only if the returned reference differs.
  return useChannelStore(() => getChannelState().cache.channels);
}

export function useChannel(channelId: number | null | undefined): CachedChannel | undefined {
  return useChannelStore(() => (channelId ? getChannelState().cache.channel(channelId) : undefined));
}

/** For callers outside this repository. */
export function useCurrentChannel(): CachedChannel | null {
  return useChannelStore(() => getChannelState().cache.currentChannel ?? null);
}

/**
 * Shared for the same reason as `NO_PODS`: the selector must return a stable reference.
 */
const NO_MEMBERS: readonly CachedChannelMember[] = [];

export function useChannelMembers(channelId: number | null | undefined): readonly CachedChannelMember[] {
  return useChannelStore(() =>
    channelId === null || channelId === undefined ? NO_MEMBERS : getChannelState().cache.members(channelId),
  );
}

/** A preview of the newest loaded message of the channel. */
export function getLastMessage(channelId: number): CachedMessagePreview | undefined {
  // Not a hook: it reads once and subscribes to nothing, so a component that calls it needs
  // another reason to render again.
  return getChannelState().cache.lastMessage(channelId);
}

/** Unread counts are shown only for listed channels, so every window fetches the list when it first connects. */
reconnectRegistry.register({
  name: 'channel:list',
  priority: 'deferred',
  fn() {
    const { fetchChannels, fetchMembers } = useChannelStore.getState();
    void fetchChannels({ includeArchived: true, silent: true });
    // Takes the channel that this window shows, which may differ from `selectedChannelId`. Members
    // of other channels are not fetched here.
    const openId = getChannelState().cache.currentChannelId;
    if (openId !== null) void fetchMembers(openId);
  },
});

// The channels themselves are outside the store, so resetting its fields alone would leave them in
// the cache. The callback clears them too.
forgetWithOrganization(useChannelStore, () => getChannelState().cache.clear(), ['showArchived']);
