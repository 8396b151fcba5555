// The user's defaults for the options of an agent.
import { useState } from 'react';
import { changeConfig, initialConfig } from '@/components/pod-creation/use-config-options.ts';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { getAgentConfigSchema, getUserAgentConfig, setUserAgentConfig } from '@/lib/agents/agent-client.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { changedFields } from '@/lib/requests/changed-fields.ts';
import type { AgentConfigMessages } from './use-agent-config-messages.ts';

type Values = Readonly<Record<string, unknown>>;

/** Saved values over the defaults. Saved values that are no longer in the agent's schema are kept. */
async function loadConfig(orgSlug: string, agentSlug: string) {
  const [schema, saved] = await Promise.all([
    getAgentConfigSchema(orgSlug, agentSlug),
    getUserAgentConfig(agentSlug),
  ]);
  const { fields, values } = initialConfig(schema.fields, saved.config_values);
  const stored: Values = { ...saved.config_values, ...values };
  return { key: `${orgSlug}/${agentSlug}`, fields, values: stored, stored };
}

/** Leaves out empty values, such as an emptied number. */
function valuesToSave(values: Values): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(values).filter(([, value]) => value !== undefined && value !== null),
  );
}

export function useAgentRuntimeConfig(
  orgSlug: string,
  agentSlug: string,
  messages: AgentConfigMessages,
  t: Translator,
) {
  const [savingConfig, setSaving] = useState(false);
  const { data, error, refetch, setData } = useAsyncData(
    () => loadConfig(orgSlug, agentSlug),
    [orgSlug, agentSlug],
    {
      renewal: { onlyAfterFailure: true },
      onError: (failure) => console.error('Failed to load the configuration:', failure),
    },
  );

  const save = async () => {
    if (!data || savingConfig) return;
    messages.setError(undefined);
    setSaving(true);
    try {
      // The service takes them as a whole: untouched values are sent as they are by now, perhaps saved in another window.
      const latest = await loadConfig(orgSlug, agentSlug);
      const stored = { ...latest.values, ...changedFields(data.stored, data.values) };
      await setUserAgentConfig(agentSlug, valuesToSave(stored) as Parameters<typeof setUserAgentConfig>[1]);
      setData((current) => {
        if (current?.key !== data.key) return current;
        const values = { ...stored, ...changedFields(data.values, current.values) };
        return { ...current, stored, values };
      });
      messages.setSuccess(t('settings.agentConfig.configSaved'));
    } catch (failure) {
      messages.reportError(failure, 'settings.agentConfig.configSaveFailed');
    }
    setSaving(false);
  };

  return {
    /** Undefined until it is loaded. */
    config: data,
    hasFailed: error !== undefined,
    reload: refetch,
    savingConfig,
    change: (name: string, value: unknown) =>
      setData((current) => current && { ...current, ...changeConfig(current, name, value) }),
    save,
  };
}
