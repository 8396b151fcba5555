// The state of an agent's page. Its parts load at the same time, and each has its own failed state.
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { listOfferedAgents } from '@/lib/agents/offered-agents.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { useAgentConfigMessages } from './use-agent-config-messages.ts';
import { useAgentRuntimeConfig } from './use-agent-runtime-config.ts';
import { useEnvProfiles } from './use-env-profiles.ts';

export function useAgentConfig(agentSlug: string, t: Translator) {
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const messages = useAgentConfigMessages(t);
  const { confirm, dialogProps } = useConfirmDialog();
  const agents = useAsyncData(async () => (orgSlug ? listOfferedAgents(orgSlug) : []), [orgSlug], {
    renewal: { onlyAfterFailure: true },
    onError: (failure) => console.error('settings.agentConfig.loadFailed:', failure),
  });
  const shared = { agentSlug, outcome: messages, reportError: messages.reportError, confirm, t };
  const credentials = useEnvProfiles({ kind: 'credential', ...shared });
  const runtimeBundles = useEnvProfiles({ kind: 'runtime', ...shared });
  const runtime = useAgentRuntimeConfig(orgSlug, agentSlug, messages, t);
  /** Loads all parts that have failed: the page shows one failure in place of them all. */
  const retry = () => {
    if (agents.error) void agents.refetch();
    for (const part of [credentials, runtimeBundles, runtime]) if (part.hasFailed) void part.reload();
  };
  return {
    loading: agents.loading,
    failure: agents.error && getLocalizedErrorMessage(agents.error, t, t('settings.agentConfig.loadFailed')),
    /** Undefined when the organisation doesn't offer it. */
    agent: agents.data?.find(({ slug }) => slug === agentSlug),
    retry,
    messages,
    credentials,
    runtimeBundles,
    runtime,
    confirmDialog: dialogProps,
  };
}
