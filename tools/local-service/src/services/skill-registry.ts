// Skill registries: git repositories from which the market takes its skills.
import { create } from '@bufbuild/protobuf';
import { type SkillRegistry, SkillRegistrySchema, SkillRegistryService } from '@corvantile/schema/extension';
import type { Backend, Service } from '../backend.ts';
import { page } from '../frame/paging.ts';
import { invalid, notFound, problem } from '../frame/problem.ts';
import {
  installedMcpServers,
  installedSkills,
  marketSkills,
  registryOverrides,
  skillRegistries,
} from '../records/extensions.ts';
import { MARKET_MCP_SERVERS, skillsIn } from '../records/market.ts';
import { repositoryBySlug } from '../records/repositories.ts';

/**
 * The time a registry stays in syncing before its result is written.
 */
const SYNC_MS = 1500;

/**
 * A registry without an organizationId belongs to the platform and is seen by every organisation,
 * which can only switch it off for itself through an override. An organisation's own registries
 * can be added, synced and deleted by its admins.
 */
export const skillRegistryService: Service = {
  routes(router, backend) {
    const { store, access } = backend;
    // The fallback to orgId lets platform registries pass the first test, so that they get the
    // more telling refusal below. For organisation 7, a registry of organisation 9 is not found,
    // while one without an organisation is found but denied.
    const ownRegistry = (orgId: bigint, id: bigint) => {
      const registry = skillRegistries(store).get(id);
      if (!registry || (registry.organizationId ?? orgId) !== orgId) throw notFound('Skill registry');
      if (registry.organizationId === undefined) {
        throw problem('ACCESS_DENIED', 'A platform registry can only be switched off');
      }
      return registry;
    };
    const overridesOf = (orgId: bigint) =>
      registryOverrides(store).filter(({ organizationId }) => organizationId === orgId);

    router.service(SkillRegistryService, {
      listSkillRegistries(request, context) {
        const { org } = access.member(context, request.orgSlug);
        // Platform registries that the organisation switched off are listed too; their state comes
        // from the overrides.
        return page(
          skillRegistries(store).filter(({ organizationId }) => (organizationId ?? org.id) === org.id),
          request,
        );
      },

      createSkillRegistry(request, context) {
        const { org } = access.member(context, request.orgSlug, 'admin');
        const repositoryUrl = request.repositoryUrl.trim();
        if (!/^(https:\/\/|ssh:\/\/|git@)\S+$/.test(repositoryUrl))
          throw invalid('Enter the address of a git repository');
        // Duplicates are looked for within the organisation only; another one, or the platform,
        // may use the same address.
        const isThere = skillRegistries(store).find(
          (registry) => registry.organizationId === org.id && registry.repositoryUrl === repositoryUrl,
        );
        if (isThere) throw problem('ALREADY_EXISTS', 'This registry was added already');
        // Fields left empty in the request get their defaults through ||, since an empty string
        // has to count as not given.
        const registry = skillRegistries(store).add(
          create(SkillRegistrySchema, {
            organizationId: org.id,
            repositoryUrl,
            branch: request.branch || 'main',
            sourceType: request.sourceType || 'auto',
            compatibleAgents: request.compatibleAgents,
            authType: request.authType || 'none',
            isActive: true,
          }),
        );
        return sync(backend, registry);
      },

      syncSkillRegistry({ orgSlug, id }, context) {
        // Role and ownership are both settled before the sync begins.
        return sync(backend, ownRegistry(access.member(context, orgSlug, 'admin').org.id, id));
      },

      deleteSkillRegistry({ orgSlug, id }, context) {
        // A sync still under way is not cancelled; its timer finds the record gone and does
        // nothing.
        skillRegistries(store).remove(ownRegistry(access.member(context, orgSlug, 'admin').org.id, id).id);
        return {};
      },

      togglePlatformRegistry({ orgSlug, id, disabled }, context) {
        const { org } = access.member(context, orgSlug, 'admin');
        const registry = skillRegistries(store).get(id);
        // The reverse of ownRegistry: here only a platform registry will do.
        if (!registry || registry.organizationId !== undefined) throw notFound('Platform registry');
        const now = new Date().toISOString();
        // An existing override is changed in place, which keeps one per organisation and registry
        // however often it is switched. Switching on again stores isDisabled as false and leaves
        // the record there.
        const override = overridesOf(org.id).find(({ registryId }) => registryId === id);
        if (override) registryOverrides(store).change(override.id, { isDisabled: disabled, updatedAt: now });
        else {
          registryOverrides(store).add({
            organizationId: org.id,
            registryId: id,
            isDisabled: disabled,
            createdAt: now,
            updatedAt: now,
          });
        }
        return { overrides: overridesOf(org.id) };
      },

      listSkillRegistryOverrides({ orgSlug }, context) {
        return { items: overridesOf(access.member(context, orgSlug).org.id) };
      },
    });
  },

  seed({ store }, { org, owner, minutesAgo }) {
    // The given fields come last and so win over the defaults, as with the failed registry below.
    const add = (name: string, fields: Partial<SkillRegistry>) => {
      const repositoryUrl = `https://github.com/${name}`;
      const registry = skillRegistries(store).add({
        ...create(SkillRegistrySchema, {
          repositoryUrl,
          branch: 'main',
          sourceType: 'auto',
          compatibleAgents: ['claude-code', 'codex-cli'],
          authType: 'none',
          syncStatus: 'success',
          lastSyncedAt: minutesAgo(400),
          isActive: true,
        }),
        ...fields,
      });
      // The skills are counted in a second step because skillsIn needs the id, which exists only
      // once the record is added. A failed registry gets no count.
      if (registry.syncStatus === 'success') {
        skillRegistries(store).change(registry.id, {
          skillCount: skillsIn(registry.id, repositoryUrl).length,
        });
      }
    };
    add('corvantile/everyday-skills', {});
    add('corvantile/ops-skills', {});
    add('harbor-labs/team-skills', { organizationId: org.id, authType: 'github_pat' });
    add('harbor-labs/old-skills', {
      organizationId: org.id,
      syncStatus: 'failed',
      syncError: 'The repository does not exist any more',
      lastSyncedAt: minutesAgo(60_000),
    });

    const repository = repositoryBySlug(store, org.id, 'harbor-labs/booking-web');
    // The installed skills and servers below belong to this repository, so without it only the
    // registries are seeded.
    if (!repository) return;
    const common = {
      organizationId: org.id,
      repositoryId: repository.id,
      installedBy: owner.id,
      isEnabled: true,
    };
    // Of up to three skills, the first two are for the organisation and the third for the user;
    // only the first is pinned to its version.
    for (const [index, skill] of marketSkills(store, org.id).slice(0, 3).entries()) {
      installedSkills(store).add({
        $typeName: 'proto.extension.v1.InstalledSkill',
        ...common,
        marketItemId: skill.id,
        scope: index < 2 ? 'org' : 'user',
        slug: skill.slug,
        installSource: 'market',
        sourceUrl: '',
        contentSha: skill.contentSha,
        packageSize: 4_800n,
        ...(index === 0 ? { pinnedVersion: skill.version } : {}),
      });
    }
    for (const [slug, scope, envVars] of [
      ['filesystem', 'org', ''],
      ['sql-database', 'org', '{"DATABASE_URL":"postgres://reader@db.harbor.example/bookings"}'],
      ['browser', 'user', ''],
    ] as const) {
      // The three slugs above must exist in the market's list: without its template, an entry
      // would make the seeding throw.
      const template = MARKET_MCP_SERVERS.find((candidate) => candidate.slug === slug)!;
      installedMcpServers(store).add({
        $typeName: 'proto.extension.v1.InstalledMcpServer',
        ...common,
        marketItemId: template.id,
        scope,
        name: template.name,
        slug,
        transportType: template.transportType,
        command: template.command,
        args: template.defaultArgs,
        httpUrl: template.defaultHttpUrl,
        httpHeaders: '',
        envVars,
        isEnabled: slug !== 'browser',
      });
    }
  },

  /** A sync that the service's end interrupted is taken up again. */
  start(backend) {
    // The timer of an interrupted sync is gone, so the registry would otherwise stay in syncing.
    for (const registry of skillRegistries(backend.store).filter(
      ({ syncStatus }) => syncStatus === 'syncing',
    )) {
      sync(backend, registry);
    }
    return () => {};
  },
};

/** Answers at once; the skills are there a moment later. An address with "missing" in it cannot be read. */
function sync({ store, timers }: Backend, registry: SkillRegistry): SkillRegistry {
  timers.after(SYNC_MS, () => {
    // The registry may have been deleted during the wait.
    if (!skillRegistries(store).get(registry.id)) return;
    const isReadable = !registry.repositoryUrl.includes('missing');
    // Success clears an earlier error, and failure sets the count back to 0, so no number from a
    // former sync remains.
    skillRegistries(store).change(registry.id, {
      syncStatus: isReadable ? 'success' : 'failed',
      syncError: isReadable ? undefined : 'The repository does not exist',
      lastSyncedAt: new Date().toISOString(),
      skillCount: isReadable ? skillsIn(registry.id, registry.repositoryUrl).length : 0,
    });
  });
  // This runs before the timer's callback, so the caller gets the record as syncing and the result
  // follows later.
  return skillRegistries(store).change(registry.id, { syncStatus: 'syncing', syncError: undefined });
}
