// Offers to make this machine a runner.
import { Button } from '@/components/ui/Button.tsx';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { LocalRunnerPhase } from '@/lib/runners/local-runner-onboarding.ts';
import { useThisMachineTexts } from '@/lib/runners/this-machine-texts.ts';
import { RegistrationSteps } from './RegistrationSteps.tsx';

export interface OnboardingBlockProps {
  phase: LocalRunnerPhase;
  isStale: boolean;
  onRegister: () => void;
}

function buttonLabel({ kind }: LocalRunnerPhase, isStale: boolean, machine: Translator): string {
  if (kind === 'installing') return 'Working…';
  if (kind === 'error') return 'Retry';
  return machine(isStale ? 'reRegister' : 'register');
}

export function OnboardingBlock({ phase, isStale, onRegister }: OnboardingBlockProps) {
  const machine = useThisMachineTexts();
  return (
    <div className="flex flex-col gap-2 px-2">
      <p className="text-muted-foreground text-xs">
        {isStale
          ? 'Old Runner service is installed but registration config is missing.'
          : 'Run pods locally with no cloud relay round-trip.'}
      </p>
      <Button
        type="button"
        size="sm"
        variant={phase.kind === 'error' ? 'outline' : 'secondary'}
        className="w-full"
        loading={phase.kind === 'installing'}
        onClick={onRegister}
      >
        {buttonLabel(phase, isStale, machine)}
      </Button>
      <RegistrationSteps phase={phase} />
    </div>
  );
}
