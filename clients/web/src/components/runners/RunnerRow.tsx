// One runner in the side panel.
import type { CachedRunner } from '@corvantile/state/runner/runner-records.ts';
import { cn } from '@/components/ui/class-names.ts';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import { StateTag } from '@/components/ui/StateTag.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { runnerName } from '@/lib/runners/runner-status.ts';
import { RunnerDot } from './RunnerDot.tsx';
import { RunnerFacts } from './RunnerFacts.tsx';
import { ThisMachineTag } from './ThisMachineTag.tsx';

export interface RunnerRowProps {
  runner: CachedRunner;
  /**
   * Marks the row by its look and by aria-current; passing undefined instead of false leaves that
   * attribute out of the other rows.
   */
  chosen: boolean;
  /** It is the machine that this application runs on. */
  isThisMachine: boolean;
  onClick: () => void;
}

/**
 * The whole row is one button, which is why its parts are spans: a button may not contain block
 * elements such as div. Whether the runner is enabled is shown apart from its status, by a tag
 * beside the dot's colour, and a disabled runner can still be pressed. The full name is in the
 * tooltip because a long one is cut off.
 */
export function RunnerRow({ runner, chosen, isThisMachine, onClick }: RunnerRowProps) {
  const t = useTranslations('runners');
  return (
    <button
      type="button"
      aria-current={chosen || undefined}
      onClick={onClick}
      className={cn(rowLook, 'h-auto w-full items-start py-1.5', chosen && chosenRowLook)}
    >
      <span className="flex h-5 w-4 items-center justify-center">
        <RunnerDot status={runner.status} />
      </span>
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-2">
          <span className="min-w-0 truncate" title={runnerName(runner)}>
            {runnerName(runner)}
          </span>
          {isThisMachine && <ThisMachineTag />}
        </span>
        <RunnerFacts runner={runner} />
      </span>
      {!runner.is_enabled && <StateTag className="mt-0.5 shrink-0">{t('disabled')}</StateTag>}
    </button>
  );
}
