// Coding agents, what can be configured about them, and each user's own configuration.
import { AgentService, UserAgentConfigService } from '@corvantile/schema/agent';
import type { Service } from '../backend.ts';
import { readJsonObject } from '../frame/json-object.ts';
import { invalid, notFound } from '../frame/problem.ts';
import type { Store, StoredRecord } from '../frame/store.ts';
import { agentSettings, configSchemaOf } from '../records/agent-settings.ts';
import { agentNamed, BUILTIN_AGENTS } from '../records/agents.ts';

/**
 * The values are kept as the JSON text that the client sent. There is meant to be one record for a
 * user and an agent, which setUserAgentConfig keeps up by searching before it adds.
 */
interface UserAgentConfigRecord extends StoredRecord {
  userId: bigint;
  agentSlug: string;
  configValuesJson: string;
  createdAt: string;
  updatedAt: string;
}
const userAgentConfigs = (store: Store) => store.collection<UserAgentConfigRecord>('user_agent_configs');

export const agentService: Service = {
  routes(router, { store, access }) {
    router.service(AgentService, {
      listAgents({ orgSlug }, context) {
        // Called for its check alone, as the result is not used. The list itself is the same for
        // every organisation.
        access.member(context, orgSlug);
        return {
          builtinAgents: BUILTIN_AGENTS.map(({ slug, name, supportedModes }) => {
            // May be undefined: the agent is then still listed, without description, command or
            // upgrade manager, while getAgentConfigSchema answers not found for it.
            const settings = agentSettings(slug);
            return {
              slug,
              name,
              description: settings?.description,
              launchCommand: settings?.command,
              isBuiltin: true,
              isActive: true,
              supportedModes: [...supportedModes],
              upgradeManager: settings?.upgradeManager,
            };
          }),
        };
      },

      getAgentConfigSchema({ orgSlug, agentSlug }, context) {
        access.member(context, orgSlug);
        const settings = agentSettings(agentSlug);
        if (!settings) throw notFound(`Agent "${agentSlug}"`);
        return configSchemaOf(settings);
      },
    });

    const ofUser = (userId: bigint) => userAgentConfigs(store).filter((config) => config.userId === userId);
    // The name of the agent is looked up for each answer and not stored, so a renamed agent shows
    // its new name at once.
    const message = (config: UserAgentConfigRecord) => ({
      ...config,
      agentName: agentNamed(config.agentSlug).name,
    });

    router.service(UserAgentConfigService, {
      listUserAgentConfigs(_request, context) {
        return { items: ofUser(access.user(context).id).map(message) };
      },

      /** Nothing set yet is a configuration without values, not a failure. */
      getUserAgentConfig({ agentSlug }, context) {
        const user = access.user(context);
        const config = ofUser(user.id).find((candidate) => candidate.agentSlug === agentSlug);
        // The answer for a missing configuration is made up on the spot and has no id or dates.
        // Reading stores nothing.
        return config
          ? message(config)
          : { userId: user.id, agentSlug, agentName: agentNamed(agentSlug).name, configValuesJson: '{}' };
      },

      setUserAgentConfig({ agentSlug, configValuesJson }, context) {
        const user = access.user(context);
        if (!agentSettings(agentSlug)) throw notFound(`Agent "${agentSlug}"`);
        // Checked before anything is written, because the text is stored unparsed and later handed
        // out as it is.
        if (!readJsonObject(configValuesJson)) throw invalid('The configuration is no JSON object');
        const now = new Date().toISOString();
        const config = ofUser(user.id).find((candidate) => candidate.agentSlug === agentSlug);
        // Updates the record if there is one, which keeps its createdAt, and adds it otherwise.
        // The new text replaces the old one as a whole: a key missing from it is gone, not kept.
        return message(
          config
            ? userAgentConfigs(store).change(config.id, { configValuesJson, updatedAt: now })
            : userAgentConfigs(store).add({
                userId: user.id,
                agentSlug,
                configValuesJson,
                createdAt: now,
                updatedAt: now,
              }),
        );
      },

      deleteUserAgentConfig({ agentSlug }, context) {
        const user = access.user(context);
        // Both conditions are needed, or the user would lose the settings of other agents or
        // others theirs. Afterwards getUserAgentConfig answers with '{}' again.
        userAgentConfigs(store).removeWhere(
          (config) => config.userId === user.id && config.agentSlug === agentSlug,
        );
        return {};
      },
    });
  },

  // Writes to the collection directly, past the checks of setUserAgentConfig, so the slug and the
  // keys must be right here. Only the owner gets a configuration, created about 35 days ago.
  seed({ store }, { owner, minutesAgo }) {
    userAgentConfigs(store).add({
      userId: owner.id,
      agentSlug: 'claude-code',
      configValuesJson: JSON.stringify({ mcp_enabled: true, model: 'opus', permission_mode: 'default' }),
      createdAt: minutesAgo(50_000),
      updatedAt: minutesAgo(2_000),
    });
  },
};
