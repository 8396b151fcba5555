// Offers to make this machine a runner, follows the steps of it, and says so once it is one.
import { CircleCheck } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { type Translator, useTranslations } from '@/lib/i18n/translations.tsx';
import { type LocalRunnerPhase, useLocalRunnerOnboarding } from '@/lib/runners/local-runner-onboarding.ts';
import { STEP_LABELS } from '@/lib/runners/local-runner-steps.ts';
import { registeredElsewhere } from '@/lib/runners/registration-owner.ts';
import { useThisMachineTexts } from '@/lib/runners/this-machine-texts.ts';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';

/** Over the group "infra.localRunner". */
function buttonLabel(phase: LocalRunnerPhase, isStale: boolean, t: Translator): string {
  // The phase goes before isStale: while work is under way or has failed, the label tells about
  // that attempt.
  if (phase.kind === 'installing') return t('working');
  if (phase.kind === 'error') return t('retry');
  return isStale ? t('registerAgain') : t('registerHere');
}

/**
 * Draws one of three results from the onboarding hook: nothing where this machine is unsupported,
 * a plain confirmation once it is registered, else the offer with its button. The button only
 * starts onRegister; progress and failure come back through "phase", which names the step in both
 * cases.
 */
export function RegisterLocalRunnerCard() {
  const { unsupported, isRegistered, registration, phase, onRegister } = useLocalRunnerOnboarding();
  const orgSlug = useCurrentOrg()?.slug ?? '';
  const t = useTranslations('infra.localRunner');
  const machine = useThisMachineTexts();
  // Stays below the hooks, since React needs the same hooks to run in each render.
  if (unsupported) return null;
  // Being registered is not enough: while an attempt runs or has failed, the card below must stay
  // to show its step or error.
  if (phase.kind === 'idle' && isRegistered) {
    // A truthy owner means that the registration belongs elsewhere; it is then named in the title,
    // and the hint points to registering instead of telling whether the runner runs.
    const owner = registration && registeredElsewhere(registration, orgSlug);
    return (
      <div className="flex w-full gap-2.5 rounded-md border bg-muted p-3">
        <CircleCheck className="mt-0.5 size-4 shrink-0 text-success" />
        <div>
          <p className="font-medium text-sm">
            {owner ? machine('isRegisteredOf', { owner }) : machine('isRegistered')}
          </p>
          <p className="text-muted-foreground text-xs">
            {owner ? t('registerInInfra') : phase.status === 'running' ? t('runsLocally') : t('notRunning')}
          </p>
        </div>
      </div>
    );
  }
  // Holds only before an attempt. A stale runner shows "staleTitle" and "registerAgain"; after the
  // press the phase is "installing", so the title becomes "registerAsRunner" and the label
  // "working". If that fails, the label is "retry".
  const isStale = phase.kind === 'idle' && phase.status === 'stale';
  return (
    <div className="flex w-full flex-col gap-2 rounded-md border p-3">
      <p className="font-medium text-sm">{isStale ? t('staleTitle') : machine('registerAsRunner')}</p>
      <p className="text-muted-foreground text-xs">{isStale ? t('staleRegisterAgain') : t('offerInstall')}</p>
      <div className="mt-1 flex items-center gap-3">
        <Button
          type="button"
          size="sm"
          variant="secondary"
          loading={phase.kind === 'installing'}
          onClick={() => void onRegister()}
        >
          {buttonLabel(phase, isStale, t)}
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
