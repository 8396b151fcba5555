// The agents installed on a runner, each with its version and its upgrade.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { SquareTerminal } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { toast } from 'sonner';
import { Card } from '@/components/ui/Card.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useBusyItems } from '@/components/ui/use-busy-items.ts';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { listAgents } from '@/lib/agents/agent-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { upgradeAgent } from '@/lib/runners/runner-client.ts';
import { versionLabel } from '@/lib/runners/runner-version.ts';
import { type InstalledAgent, installedAgents } from './installed-agents.ts';
import { UpgradeButton } from './UpgradeButton.tsx';

/** By then most upgrades are installed, and the runner has reported the new version. */
const REFRESH_AFTER_MS = 3000;

export interface AgentVersionsCardProps {
  runner: CachedRunner;
  /** Fetches the runner again. */
  onUpgraded: () => void;
}

/**
 * An upgrade runs in four steps: ask, send the request, say that it was sent, and fetch the runner
 * again a little later. Nothing here changes the shown version itself. It comes from the runner
 * that is passed in, so a new version appears only once the parent hands down a newer record.
 */
export function AgentVersionsCard({ runner, onUpgraded }: AgentVersionsCardProps) {
  const t = useTranslations();
  const { org = '' } = useParams();
  const agents = installedAgents(runner);
  const { confirm, dialogProps } = useConfirmDialog();
  // Busy agents are kept by slug, so each row shows its own progress and one upgrade doesn't block
  // the buttons of the others.
  const upgrading = useBusyItems<string>();
  const refreshLater = useTimers();
  // Maps an agent's slug to its upgrade manager. While this is undefined every row offers the
  // upgrade; once it is there, an agent that is missing from it or has no manager loses the
  // button.
  const managers = useAsyncData(
    async () => {
      const { builtin_agents } = await listAgents(org);
      return new Map(builtin_agents.map((agent) => [agent.slug, agent.upgrade_manager]));
    },
    [org],
    { enabled: org !== '' },
  ).data;

  const upgrade = async (agent: string) => {
    const confirmed = await confirm({
      title: t('runners.detail.agentUpgradeDialogTitle'),
      description: t('runners.detail.agentUpgradeConfirm', { agent }),
      confirmText: t('runners.detail.agentUpgrade'),
      cancelText: t('common.cancel'),
    });
    // Leaves before the agent is marked busy, so a cancelled question has nothing to undo.
    if (!confirmed) return;
    try {
      // The agent is passed as the key of the busy item and again to the request. A rejected
      // request jumps to the catch, so neither the success message nor the later refresh happens.
      await upgrading.during(agent, () => upgradeAgent(org, runner.id, agent));
      toast.success(t('runners.detail.agentUpgradeSent', { agent }));
      // Fetching at once would probably still return the old version, since the request only sets
      // the upgrade off.
      refreshLater(onUpgraded, REFRESH_AFTER_MS);
    } catch (error) {
      toast.error(getLocalizedErrorMessage(error, t, t('runners.detail.agentUpgradeFailed', { agent })));
    }
  };

  // Has to stay below the hooks: React needs the same hooks in the same order on each render, also
  // when the list of agents becomes empty or fills up.
  if (agents.length === 0) return null;
  return (
    <Card title={t('runners.detail.agentVersionsTitle')} flush className="@2xl:col-span-2">
      <ul className="divide-y">
        {agents.map((agent) => (
          <AgentRow
            key={agent.slug}
            agent={agent}
            manager={managers?.get(agent.slug)}
            // Until the agents are loaded, any of them might be upgradable.
            canUpgrade={!managers || Boolean(managers.get(agent.slug))}
            isOnline={runner.status === 'online'}
            isUpgrading={upgrading.ids.has(agent.slug)}
            onUpgrade={() => upgrade(agent.slug)}
          />
        ))}
      </ul>
      <ConfirmDialog {...dialogProps} />
    </Card>
  );
}

interface AgentRowProps {
  agent: InstalledAgent;
  manager: string | undefined;
  canUpgrade: boolean;
  isOnline: boolean;
  isUpgrading: boolean;
  onUpgrade: () => void;
}

/**
 * Draws one agent from its props alone. An upgradable agent on an offline runner keeps its button
 * but gets the offline hint, while one that can't be upgraded gets a text instead of the button.
 */
function AgentRow({ agent, manager, canUpgrade, isOnline, isUpgrading, onUpgrade }: AgentRowProps) {
  const t = useTranslations('runners.detail');
  const { slug, version } = agent;
  return (
    <li className="flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1 px-4 py-1.5">
      <SquareTerminal className="size-4 shrink-0 text-muted-foreground" />
      <span className="min-w-0 truncate font-medium" title={slug}>
        {slug}
      </span>
      <span className="shrink-0 text-muted-foreground text-xs tabular-nums">
        {version ? versionLabel(version) : t('agentVersionUnknown')}
      </span>
      {manager && (
        <span className="shrink-0 rounded-sm bg-secondary px-1.5 py-px text-[11px] text-muted-foreground uppercase">
          {manager}
        </span>
      )}
      <span className="flex-1" />
      {canUpgrade ? (
        <UpgradeButton
          label={t(isUpgrading ? 'agentUpgrading' : 'agentUpgrade')}
          hint={isOnline ? t('agentUpgradeTooltip', { agent: slug }) : t('upgradeOffline')}
          isOnline={isOnline}
          isUpgrading={isUpgrading}
          onClick={onUpgrade}
        />
      ) : (
        <span className="text-right text-muted-foreground text-xs">{t('agentUpgradeUnsupported')}</span>
      )}
    </li>
  );
}

/** Timers that are cleared when the component unmounts. */
function useTimers() {
  // A ref keeps the same set for the whole life of the component, and adding a timer to it causes
  // no render.
  const pending = useRef(new Set<ReturnType<typeof setTimeout>>());
  useEffect(() => {
    // The set is changed in place and never replaced, so the cleanup also sees timers that were
    // added long after this effect ran.
    const timers = pending.current;
    return () => timers.forEach(clearTimeout);
  }, []);
  return (work: () => void, ms: number) => {
    const timer = setTimeout(() => {
      // A timer that has fired leaves the set first, so the set holds only timers that are still
      // waiting, even if the work throws.
      pending.current.delete(timer);
      work();
    }, ms);
    pending.current.add(timer);
  };
}
