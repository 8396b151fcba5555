// The progress of making this machine a runner, and the step at which it failed.
import type { LocalRunnerPhase } from '@/lib/runners/local-runner-onboarding.ts';
import { STEP_LABELS } from '@/lib/runners/local-runner-steps.ts';

/**
 * Phases other than these two give null. The parent relies on that: its wrapper is hidden while it
 * is empty.
 */
export function RegistrationSteps({ phase }: { phase: LocalRunnerPhase }) {
  if (phase.kind === 'installing') {
    const label = STEP_LABELS[phase.step];
    return (
      <output title={label} className="block truncate text-muted-foreground text-xs">
        {label}…
      </output>
    );
  }
  if (phase.kind !== 'error') return null;
  // Names the step in a line of its own, because the message below is cut after ten lines. The
  // tooltip holds both in full.
  const failed = `Failed at ${STEP_LABELS[phase.step]}`;
  return (
    <div role="alert" title={`${failed}: ${phase.message}`} className="text-xs">
      <p className="text-destructive">{failed}</p>
      <p className="line-clamp-10 break-words text-muted-foreground">{phase.message}</p>
    </div>
  );
}
