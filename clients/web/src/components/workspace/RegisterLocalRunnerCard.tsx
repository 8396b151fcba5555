// Offers to make this machine a runner, follows the steps of it, and says so once it is one.
import { CircleCheck } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { type LocalRunnerPhase, useLocalRunnerOnboarding } from '@/lib/runners/local-runner-onboarding.ts';
import { STEP_LABELS } from '@/lib/runners/local-runner-steps.ts';
import { registeredElsewhere } from '@/lib/runners/registration-owner.ts';
import { useThisMachineTexts } from '@/lib/runners/this-machine-texts.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

function buttonLabel(phase: LocalRunnerPhase, isStale: boolean): string {
  if (phase.kind === 'installing') return 'Working…';
  if (phase.kind === 'error') return 'Retry';
  return isStale ? 'Re-register' : 'Register';
}

export function RegisterLocalRunnerCard() {
  const { unsupported, isRegistered, registration, phase, onRegister } = useLocalRunnerOnboarding();
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const machine = useThisMachineTexts();
  if (unsupported) return null;
  if (phase.kind === 'idle' && isRegistered) {
    const owner = registration && registeredElsewhere(registration, orgSlug);
    return (
      <div className="flex w-full gap-2.5 rounded-md border bg-muted p-3">
        <CircleCheck className="mt-0.5 size-4 shrink-0 text-success" />
        <div>
          <p className="font-medium text-sm">
            {owner ? machine('isRegisteredOf', { owner }) : machine('isRegistered')}
          </p>
          <p className="text-muted-foreground text-xs">
            {owner
              ? 'Infra offers to register it here instead.'
              : phase.status === 'running'
                ? 'Pods will run locally and skip the cloud relay.'
                : 'Service is not running — pods will fall back to the cloud relay until it starts.'}
          </p>
        </div>
      </div>
    );
  }
  const isStale = phase.kind === 'idle' && phase.status === 'stale';
  return (
    <div className="flex w-full flex-col gap-2 rounded-md border p-3">
      <p className="font-medium text-sm">
        {isStale ? 'Stale Runner service detected' : machine('registerAsRunner')}
      </p>
      <p className="text-muted-foreground text-xs">
        {isStale
          ? 'An old Runner service is installed but the registration config is missing. Re-register to restore it.'
          : 'Run pods locally with no cloud relay round-trip. Installs the corvantile-runner binary and starts it as a background OS service.'}
      </p>
      <div className="mt-1 flex items-center gap-3">
        <Button
          type="button"
          size="sm"
          variant="secondary"
          loading={phase.kind === 'installing'}
          onClick={() => void onRegister()}
        >
          {buttonLabel(phase, isStale)}
        </Button>
        {phase.kind === 'installing' && (
          <span className="text-muted-foreground text-xs">{STEP_LABELS[phase.step]}</span>
        )}
        {phase.kind === 'error' && (
          <span role="alert" className="text-destructive text-xs">
            Failed at {STEP_LABELS[phase.step]}: {phase.message}
          </span>
        )}
      </div>
    </div>
  );
}
