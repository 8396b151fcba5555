// The facts about a runner, in cards.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import type { ReactNode } from 'react';
import { Card } from '@/components/ui/Card.tsx';
import { Fact, Facts } from '@/components/ui/RailSection.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { AgentVersionsCard } from './AgentVersionsCard.tsx';
import { BasicInformation } from './BasicInformation.tsx';
import { machineFacts } from './machine-facts.ts';
import { RelayConnectionsCard } from './RelayConnectionsCard.tsx';
import { RunnerLogsCard } from './RunnerLogsCard.tsx';
import type { LoadedRunner } from './use-runner-detail.ts';

/**
 * Lays out one loaded runner as a grid of cards, in two columns once the container is wide enough.
 * The data arrives ready in the props inherited from LoadedRunner, and the tab hands each card the
 * part it needs without keeping state of its own. Capacity turns the runner's host report into
 * text through machineFacts, while onUpgraded is passed straight on to the card for agent
 * versions.
 */
export interface RunnerOverviewTabProps extends LoadedRunner {
  /** Fetches the runner again. */
  onUpgraded: () => void;
}

/**
 * Tags go through a Set because each tag is also its React key, and keys must be unique among
 * siblings: ['gpu', 'arm', 'gpu'] gives two items, in the order of first appearance.
 */
export function RunnerOverviewTab({
  runner,
  relayConnections,
  latestRunnerVersion,
  onUpgraded,
}: RunnerOverviewTabProps): ReactNode {
  const t = useTranslations('runners.detail');
  return (
    <div className="grid gap-4 @2xl:grid-cols-2">
      <BasicInformation runner={runner} latestVersion={latestRunnerVersion} />
      <Capacity runner={runner} />
      <AgentVersionsCard runner={runner} onUpgraded={onUpgraded} />
      {runner.tags && (
        <Card title={t('tags')} className="@2xl:col-span-2">
          <ul className="flex flex-wrap gap-2">
            {[...new Set(runner.tags)].map((tag) => (
              <li key={tag} className="min-w-0">
                <StateTag tone="success">{tag}</StateTag>
              </li>
            ))}
          </ul>
        </Card>
      )}
      <RelayConnectionsCard connections={relayConnections} />
      <RunnerLogsCard runnerId={runner.id} runnerStatus={runner.status} />
    </div>
  );
}

function Capacity({ runner }: { runner: CachedRunner }) {
  const t = useTranslations('runners.detail');
  // Without a host report the three machine facts are left out and only the pod count remains.
  // With a report that lacks a value, the row stays and shows the dash from machineFacts.
  const machine = runner.host_info && machineFacts(runner.host_info);
  return (
    <Card title={t('capacity')}>
      <Facts>
        <Fact label={t('currentPods')}>
          {runner.current_pods} / {runner.max_concurrent_pods}
        </Fact>
        {machine && (
          <>
            <Fact label={t('cpu')}>{machine.cpu}</Fact>
            <Fact label={t('memory')}>{machine.memory}</Fact>
            <Fact label={t('os')}>{machine.os}</Fact>
          </>
        )}
      </Facts>
    </Card>
  );
}
