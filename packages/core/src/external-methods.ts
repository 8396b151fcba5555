// Part of the published interface of the core: pages and scripts outside this repository may call these methods by
// name, through any window. Inside it only tests do. Don't remove or rename them.

import { toBinary } from '@bufbuild/protobuf';
import { LoginResponseSchema, RefreshTokenResponseSchema, UserSchema } from '@corvantile/schema/auth';
import { BootstrapResultSchema, OrganizationsListSchema } from '@corvantile/schema/auth_state';
import { encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { orgToProto, userToProto } from '@corvantile/state/session/session-records.ts';
import {
  catchUp,
  ensureDefaultWorkspace,
  loadSubtree,
  loadTypeDefs,
  loadWorkspaces,
} from './blocks/block-loader.ts';
import type { CacheMethodTable } from './cache-methods.ts';
import { CoreForHost } from './core-for-host.ts';

/** Served by a method of a cache, like those in `cache-methods.ts`. */
export const EXTERNAL_CACHE_METHODS = {
  appPodRemove: 'pods.remove',
  appPodsJson: 'pods.podsJson',
  appGetPodJson: 'pods.getPodJson',
  appRunnersJson: 'runners.runnersJson',
  appAvailableRunnersJson: 'runners.availableRunnersJson',
  appCurrentRunnerJson: 'runners.currentRunnerJson',
  appChannelReplaceMembers: 'channels.replaceMembers',
  appChannelsJson: 'channels.channelsJson',
  appChannelGetLastReadId: 'channels.getLastReadId',
  appAutopilotControllersJson: 'autopilot.controllersJson',
  blockstoreLastOpIdsJson: 'blocks.lastOpIdsJson',
  blockstoreWorkspacesJson: 'blocks.workspacesJson',
  blockstoreBlocksJson: 'blocks.blocksJson',
  blockstoreRefsJson: 'blocks.refsJson',
  blockstoreNestChildrenJson: 'blocks.nestChildrenJson',
  blockstoreGetBlockJson: 'blocks.getBlockJson',
} as const satisfies CacheMethodTable;

/** The others. `AppState` takes over every method of this class. */
export class ExternalMethods extends CoreForHost {
  async authBootstrapProto(): Promise<Uint8Array> {
    const restored = await this.session.restore();
    // Read only after the restore has finished, so that they match its outcome. Either may be
    // missing, and its field is then left unset.
    const { user, currentOrg } = this.session;
    return encodeMessage(BootstrapResultSchema, {
      kind: restored.kind,
      cleanupReason: restored.kind === 'anonymous_after_cleanup' ? restored.reason : undefined,
      user: user ? userToProto(user) : undefined,
      currentOrg: currentOrg ? orgToProto(currentOrg) : undefined,
    });
  }

  async authLoginProto(email: string, password: string): Promise<Uint8Array> {
    return toBinary(LoginResponseSchema, await this.session.signIn(email, password));
  }

  async authRefreshTokenProto(): Promise<Uint8Array> {
    // A missing expiresIn becomes 0, because BigInt(undefined) would throw on the next line.
    const { token, refreshToken, expiresIn = 0 } = await this.session.renew();
    return encodeMessage(RefreshTokenResponseSchema, { token, refreshToken, expiresIn: BigInt(expiresIn) });
  }

  authIsAuthenticated(): boolean {
    return this.session.isSignedIn;
  }

  /**
   * Without a user it gives zero bytes. Decoding those does not fail but yields a user with
   * default fields, so callers have to check the length first.
   */
  authGetCurrentUserProto(): Uint8Array {
    return this.session.user ? toBinary(UserSchema, userToProto(this.session.user)) : new Uint8Array();
  }

  async authFetchOrganizationsProto(): Promise<Uint8Array> {
    return encodeMessage(OrganizationsListSchema, {
      items: (await this.session.fetchOrganizations()).map(orgToProto),
    });
  }

  /**
   * Searches only the organisations that the session already holds, comparing the slug exactly,
   * case included. An unknown slug rejects before anything is switched.
   */
  async authSwitchOrg(slug: string): Promise<string> {
    const org = this.session.organizations.find((candidate) => candidate.slug === slug);
    if (!org) throw new Error(`You do not belong to an organisation "${slug}".`);
    await this.session.setCurrentOrg(org);
    return JSON.stringify(org);
  }

  appAutopilotIterationsJson(controllerKey: string): string {
    // No entry for the key becomes an empty array, so that callers can parse the answer in either
    // case.
    return this.caches.autopilot.getIterationsJson(controllerKey) ?? '[]';
  }

  blockstoreLastOpId(workspaceId: string): number {
    // A plain number is exact only up to 2^53 - 1; a larger id would be rounded.
    return Number(this.caches.blocks.lastOpId(workspaceId));
  }

  /**
   * Gives an object from block id to the backlinks of that block. The set lists a target once
   * however many refs share it: refs from a to c and from b to c make one key, c. Targets for
   * which backlinks finds nothing are left out, and so are blocks that no ref names.
   */
  blockstoreBacklinksJson(): string {
    const { blocks } = this.caches;
    const targets = new Set(Object.values(blocks.refs).map((ref) => ref.to_id));
    const backlinks = [...targets].map((id) => [id, blocks.backlinks(id)] as const);
    return JSON.stringify(Object.fromEntries(backlinks.filter(([, refs]) => refs.length > 0)));
  }

  blockstoreListChildrenJson(parentId: string): string {
    const { blocks } = this.caches;
    // nestChildren gives ids of refs, not of blocks, and each ref must be in the cache: the next
    // line reads to_id from every one.
    const refs = blocks.nestChildren(parentId).map((id) => blocks.ref(id)!);
    // A child whose block is not cached drops out of blocks but stays in refs. With three refs and
    // one such child, blocks has two entries, so match them by to_id and not by position.
    return JSON.stringify({ blocks: refs.map((ref) => blocks.block(ref.to_id)).filter(Boolean), refs });
  }

  blockstoreListBacklinksJson(targetId: string): string {
    const { blocks } = this.caches;
    return JSON.stringify({ refs: blocks.backlinks(targetId).map((id) => blocks.ref(id)) });
  }

  blockstoreTypeDefsJson(workspaceId: string): string {
    return JSON.stringify(this.caches.blockTypes.get(workspaceId) ?? []);
  }

  async blockstoreListWorkspaces(): Promise<string> {
    // The slug is read when the call starts, so a switch of organisation while it runs does not
    // change which one is asked for.
    return JSON.stringify(await loadWorkspaces(this.caches.blocks, this.callBlocks, this.orgSlug));
  }

  async blockstoreEnsureDefaultWorkspace(): Promise<string> {
    return JSON.stringify(await ensureDefaultWorkspace(this.caches.blocks, this.callBlocks, this.orgSlug));
  }

  async blockstoreLoadSubtree(workspaceId: string, rootId: string): Promise<string> {
    const { blocks } = this.caches;
    return JSON.stringify(await loadSubtree(blocks, this.callBlocks, this.orgSlug, workspaceId, rootId));
  }

  async blockstoreLoadTypeDefs(workspaceId: string): Promise<string> {
    const { blockTypes } = this.caches;
    // Set only after loading has succeeded, so a failed load leaves the earlier definitions in
    // place.
    blockTypes.set(workspaceId, await loadTypeDefs(this.callBlocks, this.orgSlug, workspaceId));
    return this.blockstoreTypeDefsJson(workspaceId);
  }

  /** Gives the number of operations that were taken in. */
  blockstoreCatchup(workspaceId: string): Promise<number> {
    return catchUp(this.caches.blocks, this.callBlocks, this.orgSlug, workspaceId);
  }

  eventsGetConnectionState(): string {
    return this.events.state;
  }

  /**
   * EventConnection does not count events it cannot read, and a reconnection does not reset its
   * number. Two equal readings mean that no event was taken in between.
   */
  eventsGetTick(): number {
    return this.events.count;
  }

  localRunnerBinaryPath(): string {
    return this.localRunner.programPath;
  }

  localRunnerInstalledVersion(): Promise<string | null> {
    return this.localRunner.installedVersion();
  }

  localRunnerServiceStop(): Promise<void> {
    return this.localRunner.stopService();
  }

  localRunnerServiceUninstall(): Promise<void> {
    return this.localRunner.uninstallService();
  }
}
