// What a user sets for one agent: credentials, defaults for its settings, runtime variables.
import { Bot, CircleAlert } from 'lucide-react';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { PageHeader } from '@/components/ui/PageHeader.tsx';
import { CenteredSpinner } from '@/components/ui/Spinner.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { LoadedCard } from '../LoadedCard.tsx';
import { OutcomeMessages } from '../OutcomeMessages.tsx';
import { CredentialsSection } from './CredentialsSection.tsx';
import { RuntimeBundlesSection } from './RuntimeBundlesSection.tsx';
import { RuntimeConfigSection } from './RuntimeConfigSection.tsx';
import { useAgentConfig } from './use-agent-config.ts';

/**
 * Shows an agent's credentials, runtime settings and runtime bundles as three cards, fed by one
 * useAgentConfig call. The outer component only sets the key, so a new agentSlug remounts
 * AgentConfig and no state passes between agents. Loading, failure and a missing agent are settled
 * for the whole page first. After that each card has its own loading state, error and reload, so
 * one part that fails leaves the others in place.
 */
export default function AgentConfigPage({ agentSlug = '' }: { agentSlug?: string }) {
  // Another agent gets a page of its own.
  return <AgentConfig key={agentSlug} agentSlug={agentSlug} />;
}

function AgentConfig({ agentSlug }: { agentSlug: string }) {
  const t = useTranslations();
  // Shortens the keys of this page: text('runtime.title') reads
  // 'settings.agentConfig.runtime.title'. Keys outside that prefix go through t directly.
  const text = (key: string) => t(`settings.agentConfig.${key}`);
  const { loading, failure, agent, retry, messages, credentials, runtimeBundles, runtime, confirmDialog } =
    useAgentConfig(agentSlug, t);

  // The order of these three tests matters: 'not found' is shown only when loading has ended
  // without a failure.
  if (loading) return <CenteredSpinner className="h-60" />;
  if (failure) return <ErrorState title={failure} onRetry={retry} />;
  // Past this line agent is known to be set, which the header below relies on for name and
  // description.
  if (!agent) return <EmptyState icon={<CircleAlert strokeWidth={1.5} />} title={text('agentNotFound')} />;
  // The cards take their content as functions, which LoadedCard calls only when it is neither
  // failed nor loading. So the sections are not built before their data is there, and the '?? []'
  // only satisfies the types. LoadedCard tests hasFailed first, so a failed first load shows the
  // error with its retry although the profiles are still unset.
  return (
    <div className="flex flex-col gap-4">
      <OutcomeMessages {...messages} />
      <PageHeader before={<Bot className="size-5" />} title={agent.name} description={agent.description} />
      <LoadedCard
        flush
        title={text('credentials.title')}
        description={text('credentials.description')}
        isLoading={!credentials.profiles}
        hasFailed={credentials.hasFailed}
        failedText={t('settings.agentCredentials.failedToLoad')}
        onRetry={() => void credentials.reload()}
      >
        {() => (
          <CredentialsSection
            agentSlug={agentSlug}
            profiles={credentials.profiles ?? []}
            actions={credentials}
            t={t}
          />
        )}
      </LoadedCard>
      <LoadedCard
        title={text('runtime.title')}
        description={text('runtime.description')}
        isLoading={!runtime.config}
        hasFailed={runtime.hasFailed}
        failedText={text('loadFailed')}
        onRetry={() => void runtime.reload()}
      >
        {() => <RuntimeConfigSection agentSlug={agentSlug} runtime={runtime} t={t} />}
      </LoadedCard>
      <LoadedCard
        flush
        title={text('runtimeBundles.title')}
        description={text('runtimeBundles.description')}
        isLoading={!runtimeBundles.profiles}
        hasFailed={runtimeBundles.hasFailed}
        failedText={text('runtimeBundles.failedToLoad')}
        onRetry={() => void runtimeBundles.reload()}
      >
        {() => (
          <RuntimeBundlesSection
            agentSlug={agentSlug}
            bundles={runtimeBundles.profiles ?? []}
            actions={runtimeBundles}
            t={t}
          />
        )}
      </LoadedCard>
      <ConfirmDialog {...confirmDialog} />
    </div>
  );
}
