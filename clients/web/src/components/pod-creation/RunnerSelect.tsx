/*
 * Draws a picker of runners in which the empty value stands for null, the automatic choice. The
 * caller owns the selected id, and each option shows the runner's current pods against its
 * maximum.
 */
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { OptionSelect } from '@/components/ui/OptionSelect.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface RunnerSelectProps {
  runners: readonly CachedRunner[];
  /** Null lets the service choose. */
  selectedRunnerId: number | null;
  onSelect: (runnerId: number | null) => void;
  error?: string;
  t: Translator;
}

export function RunnerSelect({ runners, selectedRunnerId, onSelect, error, t }: RunnerSelectProps) {
  // With runners 3 and 4 and a selected 7, an option "#7" is added, so that the select still has
  // an option for its value. Null is not gone, as it has its own option.
  const isGone = selectedRunnerId !== null && !runners.some(({ id }) => id === selectedRunnerId);
  return (
    <OptionSelect
      label={t('ide.createPod.selectRunner')}
      value={selectedRunnerId === null ? '' : String(selectedRunnerId)}
      onChange={(id) => onSelect(id ? Number(id) : null)}
      error={error}
      hint={runners.length === 0 && t('ide.createPod.noRunnersAvailable')}
      options={[
        { value: '', text: t('ide.createPod.runnerAutoSelect') },
        ...runners.map(({ id, node_id, current_pods, max_concurrent_pods }) => ({
          value: String(id),
          text: node_id,
          detail: `(${current_pods}/${max_concurrent_pods})`,
        })),
        // A loop may have a runner that was removed.
        ...(isGone ? [{ value: String(selectedRunnerId), text: `#${selectedRunnerId}` }] : []),
      ]}
    />
  );
}
