// One runner in the settings: its state, and buttons to edit or delete it.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { RelativeTime } from '@/components/ui/RelativeTime.tsx';
import { StateTag } from '@/components/ui/StateTag.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { useLocalNodeId } from '@/lib/runners/local-runner-onboarding.ts';
import { getRunnerStatusInfo, runnerName } from '@/lib/runners/runner-status.ts';
import { useLatestRunnerVersion } from '@/lib/runners/runner-store.ts';
import { isVersionOutdated, versionLabel } from '@/lib/runners/runner-version.ts';
import { ThisMachineTag } from '../ThisMachineTag.tsx';

export interface RunnerCardProps {
  runner: CachedRunner;
  onEdit: () => void;
  /**
   * Only reports the press. The panel asks for confirmation before anything is deleted, so the
   * card must not be wired straight to the store.
   */
  onDelete: () => void;
  t: Translator;
}

/**
 * Holds no state: what it shows follows from the runner, the local node and the latest release. A
 * disabled runner stays in the list with its buttons working, and is marked by a muted background
 * and a tag of its own, beside the tag for its status.
 */
export function RunnerCard({ runner, onEdit, onDelete, t }: RunnerCardProps) {
  // Compares `node_id` and not the numeric `id`, since the node is what this machine's own
  // registration names.
  const isThisMachine = runner.node_id === useLocalNodeId();
  // As long as no release is known, `isVersionOutdated` has nothing to compare with and gives
  // false, as it does for an empty string, so no upgrade is offered.
  const latestVersion = useLatestRunnerVersion();
  // Undefined for a status without an entry, hence the `?.` below. The tag then shows the raw
  // status, for example a new one of the service, and the word for unknown if the status is empty.
  const status = getRunnerStatusInfo(runner.status);
  const text = (key: string) => t(`settings.runnersSection.${key}`);
  // A runner that has reported no version gets neither the label nor the upgrade tag, because both
  // sit inside the check for it.
  const { runner_version: version } = runner;
  return (
    <li
      aria-label={runnerName(runner)}
      className={cn(
        'flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3',
        !runner.is_enabled && 'bg-muted',
      )}
    >
      <div className="min-w-0 flex-1 basis-72">
        <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <span className="min-w-0 break-words font-semibold">{runnerName(runner)}</span>
          <StateTag tone={status?.tone}>{status?.label ?? (runner.status || t('common.unknown'))}</StateTag>
          {isThisMachine && <ThisMachineTag />}
          {!runner.is_enabled && <StateTag>{text('disabled')}</StateTag>}
        </p>
        {runner.description && <p className="break-words">{runner.description}</p>}
        <p className="flex flex-wrap items-center gap-x-4 text-muted-foreground text-xs tabular-nums">
          <span>
            {text('pods')} {runner.current_pods} / {runner.max_concurrent_pods}
          </span>
          {version && (
            <span className="flex items-center gap-1.5">
              {versionLabel(version)}
              {isVersionOutdated(version, latestVersion) && (
                <StateTag tone="info">{text('upgradeAvailable')}</StateTag>
              )}
            </span>
          )}
          <span>
            {text('lastSeen')}{' '}
            <RelativeTime time={runner.last_heartbeat} format="runnerSeen" missing="Never" />
          </span>
        </p>
      </div>
      <div className="flex gap-1">
        <Button type="button" variant="outline" size="sm" onClick={onEdit}>
          {text('edit')}
        </Button>
        <Button
          type="button"
          variant="ghost"
          size="sm"
          className="text-destructive hover:text-destructive"
          onClick={onDelete}
        >
          {text('delete')}
        </Button>
      </div>
    </li>
  );
}
