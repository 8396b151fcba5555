// Environment bundles: named sets of variables that users keep for an agent.
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type EnvBundleSchema, EnvBundleService } from '@corvantile/schema/env_bundle';
import type { Service } from '../backend.ts';
import { invalid } from '../frame/problem.ts';
import {
  changedData,
  type EnvBundleRecord,
  envBundles,
  envBundlesOf,
  freeBundleName,
  makePrimary,
  ownEnvBundle,
  shownValues,
} from '../records/env-bundles.ts';

export const envBundleService: Service = {
  routes(router, { store, access }) {
    router.service(EnvBundleService, {
      listEnvBundles({ kind, agentSlug }, context) {
        const items = envBundlesOf(store, access.user(context).id)
          .filter(
            (bundle) => (!kind || bundle.kind === kind) && (!agentSlug || bundle.agentSlug === agentSlug),
          )
          .map(message);
        return { items, total: BigInt(items.length) };
      },

      getEnvBundle({ id }, context) {
        return message(ownEnvBundle(store, access.user(context).id, id));
      },

      createEnvBundle({ agentSlug = '', name, description = '', kind, data }, context) {
        const user = access.user(context);
        if (kind !== 'credential' && kind !== 'runtime') throw invalid(`"${kind}" is no kind of bundle`);
        const now = new Date().toISOString();
        const bundle = envBundles(store).add({
          userId: user.id,
          agentSlug,
          name: freeBundleName(store, { userId: user.id, agentSlug }, name),
          description,
          kind,
          kindPrimary: false,
          isActive: true,
          data: changedData({ kind, data: {} }, data),
          createdAt: now,
          updatedAt: now,
        });
        return message(bundle);
      },

      updateEnvBundle({ id, name, description, hasData, data, kindPrimary }, context) {
        const bundle = ownEnvBundle(store, access.user(context).id, id);
        const changed = envBundles(store).change(id, {
          name: name === undefined ? bundle.name : freeBundleName(store, bundle, name),
          description: description ?? bundle.description,
          data: hasData ? changedData(bundle, data) : bundle.data,
          kindPrimary: bundle.kindPrimary && kindPrimary !== false,
          updatedAt: new Date().toISOString(),
        });
        return message(kindPrimary ? makePrimary(store, changed) : changed);
      },

      deleteEnvBundle({ id }, context) {
        envBundles(store).remove(ownEnvBundle(store, access.user(context).id, id).id);
        return {};
      },

      setPrimaryEnvBundle({ id }, context) {
        makePrimary(store, ownEnvBundle(store, access.user(context).id, id));
        return {};
      },
    });
  },

  seed({ store }, { owner, minutesAgo }) {
    const add = (
      fields: Pick<EnvBundleRecord, 'agentSlug' | 'name' | 'kind' | 'data'>,
      kindPrimary = false,
    ) =>
      envBundles(store).add({
        ...fields,
        userId: owner.id,
        description: '',
        kindPrimary,
        isActive: true,
        createdAt: minutesAgo(40_000),
        updatedAt: minutesAgo(9_000),
      });
    add(
      {
        agentSlug: 'claude-code',
        name: 'Team key',
        kind: 'credential',
        data: { ANTHROPIC_BASE_URL: 'https://models.harbor.example', ANTHROPIC_API_KEY: 'demo-key' },
      },
      true,
    );
    add({
      agentSlug: 'claude-code',
      name: 'My own account',
      kind: 'credential',
      data: { ANTHROPIC_AUTH_TOKEN: 'demo-token' },
    });
    add(
      {
        agentSlug: 'claude-code',
        name: 'Staging',
        kind: 'runtime',
        data: { API_BASE: 'https://staging.harbor.example', LOG_LEVEL: 'debug' },
      },
      true,
    );
    add({
      agentSlug: 'codex-cli',
      name: 'Team key',
      kind: 'credential',
      data: { OPENAI_API_KEY: 'demo-key' },
    });
  },
};

function message(bundle: EnvBundleRecord): MessageInitShape<typeof EnvBundleSchema> {
  const { data, userId: _userId, agentSlug, description, ...shown } = bundle;
  return {
    ...shown,
    agentSlug: agentSlug || undefined,
    description: description || undefined,
    configuredFields: Object.keys(data).filter((name) => data[name] !== ''),
    configuredValues: shownValues(bundle),
  };
}
