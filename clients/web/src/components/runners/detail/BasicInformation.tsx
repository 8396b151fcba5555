// A runner's name, its version, and the upgrade to the newest one.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { useState } from 'react';
import { toast } from 'sonner';
import { Card } from '@/components/ui/Card.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { Fact, Facts } from '@/components/ui/RailSection.tsx';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { upgradeRunner } from '@/lib/runners/runner-client.ts';
import { isVersionOutdated, normalizeVersion } from '@/lib/runners/runner-version.ts';
import { formatMoment } from './machine-facts.ts';
import { UpgradeButton } from './UpgradeButton.tsx';

/**
 * Lists the plain facts of a runner and offers an upgrade when its version is behind the latest
 * one. The version has its own component, which keeps the state of the question and of the running
 * request, so the other facts stay free of both. An upgrade only sends a request and reports the
 * result in a toast. It doesn't fetch the runner again, so the version shown changes when the
 * parent passes a newer record.
 */
export function BasicInformation({ runner, latestVersion }: { runner: CachedRunner; latestVersion: string }) {
  const t = useTranslations('runners.detail');
  return (
    <Card title={t('basicInfo')}>
      <Facts>
        <Fact label={t('nodeId')}>{runner.node_id}</Fact>
        {runner.description && <Fact label={t('description')}>{runner.description}</Fact>}
        <Fact label={t('version')}>
          <RunnerVersion runner={runner} latestVersion={latestVersion} />
        </Fact>
        <Fact label={t('lastHeartbeat')}>
          <RelativeTime time={runner.last_heartbeat} format="words" missing="-" />
        </Fact>
        <Fact label={t('createdAt')}>{formatMoment(runner.created_at)}</Fact>
      </Facts>
    </Card>
  );
}

function RunnerVersion({ runner, latestVersion }: { runner: CachedRunner; latestVersion: string }) {
  const t = useTranslations();
  const { org = '' } = useParams();
  const { confirm, dialogProps } = useConfirmDialog();
  const [upgrading, setUpgrading] = useState(false);
  const { runner_version: version, current_pods: pods } = runner;

  // The pods on the runner decide how the question is put: with 0 it is the plain one, with 2 it
  // becomes a warning that names the count of 2. The count is the one from the render in which the
  // button was clicked.
  const upgrade = async () => {
    const confirmed = await confirm({
      title: t('runners.detail.upgradeDialogTitle'),
      description:
        pods > 0
          ? t('runners.detail.upgradeConfirmWithPods', { count: pods })
          : t('runners.detail.upgradeConfirm'),
      variant: pods > 0 ? 'warning' : 'default',
      confirmText: t('runners.detail.upgrade'),
      cancelText: t('common.cancel'),
    });
    // Still before the busy state is set, so cancelling leaves the button as it was.
    if (!confirmed) return;
    setUpgrading(true);
    try {
      await upgradeRunner(org, runner.id);
      toast.success(t('runners.detail.upgradeSent'));
    } catch (error) {
      console.error('Failed to upgrade the runner:', error);
      toast.error(t('runners.detail.upgradeFailed'));
    }
    // The catch doesn't throw again, so this line is reached after a success and after a failure,
    // and the button can be used again.
    setUpgrading(false);
  };

  // A version that isn't outdated is shown as bare text, with a dash when there is none. This
  // return stands after the hooks, whose number must not depend on the version.
  if (!isVersionOutdated(version, latestVersion)) return <span>{version || '-'}</span>;
  // Any status other than `online` counts as offline, for the button as well as for its hint.
  const isOnline = runner.status === 'online';
  return (
    <span className="flex flex-wrap items-center gap-2">
      {version}
      <StateTag tone="info">
        {t('runners.detail.upgradeAvailable', { version: normalizeVersion(latestVersion) })}
      </StateTag>
      <UpgradeButton
        label={t(upgrading ? 'runners.detail.upgrading' : 'runners.detail.upgrade')}
        hint={t(isOnline ? 'runners.detail.upgradeTooltip' : 'runners.detail.upgradeOffline')}
        isOnline={isOnline}
        isUpgrading={upgrading}
        onClick={upgrade}
      />
      <ConfirmDialog {...dialogProps} />
    </span>
  );
}
