// Skills and MCP servers as they are installed in repositories, and the registries that skills come from.
import type {
  InstalledMcpServer,
  InstalledSkill,
  MarketSkill,
  SkillRegistry,
} from '@corvantile/schema/extension';
import { holds, type Member } from '../frame/access.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import { skillsIn } from './market.ts';
import { type RepositoryRecord, visibleRepository } from './repositories.ts';

export interface RegistryOverrideRecord extends StoredRecord {
  organizationId: bigint;
  registryId: bigint;
  isDisabled: boolean;
  createdAt: string;
  updatedAt: string;
}

export const installedSkills = (store: Store) => store.collection<InstalledSkill>('installed_skills');
export const installedMcpServers = (store: Store) =>
  store.collection<InstalledMcpServer>('installed_mcp_servers');
export const skillRegistries = (store: Store) => store.collection<SkillRegistry>('skill_registries');
export const registryOverrides = (store: Store) =>
  store.collection<RegistryOverrideRecord>('registry_overrides');

/** The skills of every registry that serves the organisation and is not switched off for it. */
export function marketSkills(store: Store, orgId: bigint): MarketSkill[] {
  const disabled = new Set(
    registryOverrides(store)
      .filter((override) => override.organizationId === orgId && override.isDisabled)
      .map(({ registryId }) => registryId),
  );
  return skillRegistries(store)
    .filter(
      ({ id, organizationId, skillCount }) =>
        skillCount > 0 && !disabled.has(id) && (organizationId === undefined || organizationId === orgId),
    )
    .flatMap(({ id, repositoryUrl }) => skillsIn(id, repositoryUrl));
}

interface Installed {
  repositoryId: bigint;
  scope: string;
  installedBy?: bigint | undefined;
}

/** What a member sees installed: everything of the organisation's, and what is their own. */
export function isInstalledFor(userId: bigint, repositoryId: bigint, scope: string) {
  return (item: Installed) =>
    item.repositoryId === repositoryId &&
    (!scope || item.scope === scope) &&
    (item.scope === 'org' || item.installedBy === userId);
}

/** The repository in which a skill or server is to be installed; refuses users who may not do that. */
export function installTarget(
  store: Store,
  member: Member,
  repositoryId: bigint,
  scope: string,
): RepositoryRecord {
  if (scope !== 'org' && scope !== 'user') throw invalid(`"${scope}" is no scope: use org or user`);
  const repository = visibleRepository(store, member.org.id, member.user.id, repositoryId);
  if (scope === 'org') requireAdmin(member);
  return repository;
}

/** The install that is to be changed or removed; refuses users who may not do that. */
export function ownInstall<T extends Installed>(
  store: Store,
  item: T | undefined,
  member: Member,
  repositoryId: bigint,
  what: string,
): T {
  visibleRepository(store, member.org.id, member.user.id, repositoryId);
  if (!item || !isInstalledFor(member.user.id, repositoryId, '')(item)) throw notFound(what);
  if (item.scope === 'org') requireAdmin(member);
  return item;
}

function requireAdmin({ role }: Member): void {
  if (!holds(role, 'admin')) {
    throw problem('ADMIN_REQUIRED', 'Only admins change what is installed for the whole organization');
  }
}
