// Credential profiles of coding agents: the environment bundles of kind "credential", seen by agent.
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  type AgentCredentialProfileSchema,
  UserAgentCredentialService,
} from '@corvantile/schema/user_credential';
import type { Service } from '../backend.ts';
import { notFound } from '../frame/problem.ts';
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

/**
 * Profiles have no collection of their own. They are environment bundles, so a change made here is
 * a change to the bundle with the same id.
 */
export const agentCredentialService: Service = {
  routes(router, { store, access }) {
    // Every method that takes an id goes through here. A bundle of another kind is answered as not
    // found, so this service neither shows nor changes it.
    const ownProfile = (userId: bigint, id: bigint) => {
      const bundle = ownEnvBundle(store, userId, id);
      if (bundle.kind !== 'credential') throw notFound('Credential profile');
      return bundle;
    };
    // Without an agent the profiles of all agents are returned. The test is for undefined, so an
    // empty slug still filters. The total is counted after filtering and equals the number of
    // items.
    const profilesOf = (userId: bigint, agentSlug?: string) => {
      const items = envBundlesOf(store, userId)
        .filter(
          (bundle) =>
            bundle.kind === 'credential' && (agentSlug === undefined || bundle.agentSlug === agentSlug),
        )
        .map(profileMessage);
      return { items, total: items.length };
    };

    router.service(UserAgentCredentialService, {
      listAgentCredentialProfiles: (_request, context) => profilesOf(access.user(context).id),
      listAgentCredentialProfilesForAgent: ({ agentSlug }, context) =>
        profilesOf(access.user(context).id, agentSlug),

      getAgentCredentialProfile({ id }, context) {
        return profileMessage(ownProfile(access.user(context).id, id));
      },

      createAgentCredentialProfile({ agentSlug, name, description, credentials }, context) {
        const now = new Date().toISOString();
        const userId = access.user(context).id;
        // The wanted name passes through freeBundleName, so the answer may carry another one than
        // the request. Credentials are applied to empty data, which lets creation and update share
        // changedData. A new profile is not the default until setDefaultAgentCredentialProfile is
        // called.
        return profileMessage(
          envBundles(store).add({
            userId,
            agentSlug,
            name: freeBundleName(store, { userId, agentSlug }, name),
            description,
            kind: 'credential',
            kindPrimary: false,
            isActive: true,
            data: changedData({ kind: 'credential', data: {} }, credentials),
            createdAt: now,
            updatedAt: now,
          }),
        );
      },

      updateAgentCredentialProfile({ id, name, description, credentials }, context) {
        const bundle = ownProfile(access.user(context).id, id);
        // Fields left out keep their value. An empty description is not undefined and therefore
        // clears the old one. The credentials are applied to the stored data of the bundle, and
        // the agent of a profile cannot be changed here.
        return profileMessage(
          envBundles(store).change(id, {
            name: name === undefined ? bundle.name : freeBundleName(store, bundle, name),
            description: description ?? bundle.description,
            data: changedData(bundle, credentials),
            updatedAt: new Date().toISOString(),
          }),
        );
      },

      deleteAgentCredentialProfile({ id }, context) {
        // The lookup runs first and throws for a bundle that is no credential profile, so nothing
        // is removed in that case.
        envBundles(store).remove(ownProfile(access.user(context).id, id).id);
        return {};
      },

      setDefaultAgentCredentialProfile({ id }, context) {
        makePrimary(store, ownProfile(access.user(context).id, id));
        return {};
      },
    });
  },
};

/**
 * The stored data is not copied into the answer as it is: the client gets the names of the fields,
 * and for values only what shownValues returns. A field added to the record stays out until it is
 * listed here.
 */
function profileMessage(bundle: EnvBundleRecord): MessageInitShape<typeof AgentCredentialProfileSchema> {
  const { id, agentSlug, name, description, kindPrimary, isActive, data, createdAt, updatedAt } = bundle;
  return {
    id,
    agentSlug,
    name,
    description,
    isDefault: kindPrimary,
    isActive,
    configuredFields: Object.keys(data),
    configuredValues: shownValues(bundle),
    createdAt,
    updatedAt,
  };
}
