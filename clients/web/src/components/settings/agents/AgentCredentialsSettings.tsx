// The credential profiles of all agents that the organisation offers.
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { listOfferedAgents } from '@/lib/agents/offered-agents.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { LoadedCard } from '../LoadedCard.tsx';
import { OutcomeMessages } from '../OutcomeMessages.tsx';
import { useOutcome } from '../use-outcome.ts';
import { AgentItem } from './AgentItem.tsx';
import { useEnvProfiles } from './use-env-profiles.ts';

/**
 * Joins two separate loads, the offered agents and the user's credential profiles, into one card
 * with one loading and one failed state. Each agent becomes an AgentItem that receives its own
 * share of the profiles. All items use the same actions object, so their outcomes appear in the
 * one message area at the top and their confirmations in the one dialog at the end.
 */
export default function AgentCredentialsSettings() {
  const t = useTranslations();
  const text = (key: string) => t(`settings.agentCredentials.${key}`);
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const outcome = useOutcome();
  const { confirm, dialogProps } = useConfirmDialog();
  // Without an organisation the result is an empty list and no request, so the card shows the text
  // for no agents once the profiles are loaded.
  const agents = useAsyncData(async () => (orgSlug ? listOfferedAgents(orgSlug) : []), [orgSlug], {
    renewal: { onlyAfterFailure: true },
    onError: (failure) => console.error('Failed to load the agents:', failure),
  });
  const actions = useEnvProfiles({
    kind: 'credential',
    outcome,
    // The details go to the console; the user sees only the translated text of fallbackKey.
    reportError(failure, fallbackKey) {
      console.error(`${fallbackKey}:`, failure);
      outcome.setError(t(fallbackKey));
    },
    confirm,
    t,
  });
  const { profiles } = actions;
  // Repeats only the load that failed: if the agents arrived but the profiles did not, just the
  // profiles are requested again.
  const retry = () => {
    if (agents.error) void agents.refetch();
    if (actions.hasFailed) void actions.reload();
  };
  return (
    <div className="flex flex-col gap-4">
      <OutcomeMessages {...outcome} />
      <LoadedCard
        flush
        title={text('title')}
        description={text('description')}
        isLoading={!agents.data || !profiles}
        hasFailed={agents.error !== undefined || actions.hasFailed}
        failedText={text('failedToLoad')}
        onRetry={retry}
      >
        {() =>
          agents.data?.length ? (
            <ul className="divide-y">
              {agents.data.map((agent, index) => {
                // An agent without profiles gets an empty list and is still shown. At first the
                // top agent and those with profiles are open: with 0, 2 and 0 profiles, the first
                // two open and the third is folded. The organisation in the key gives each item a
                // new fold state when the organisation changes, even if the agent's slug is the
                // same.
                const own = profiles?.filter(({ agent_slug }) => agent_slug === agent.slug) ?? [];
                return (
                  <AgentItem
                    key={`${orgSlug}/${agent.slug}`}
                    agent={agent}
                    profiles={own}
                    isExpandedAtFirst={index === 0 || own.length > 0}
                    actions={actions}
                    t={t}
                  />
                );
              })}
            </ul>
          ) : (
            <p className="px-4 py-4 text-muted-foreground">{text('noAgents')}</p>
          )
        }
      </LoadedCard>
      <ConfirmDialog {...dialogProps} />
    </div>
  );
}
