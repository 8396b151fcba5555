// Offers to make this machine a runner.
import { Button } from '@/components/ui/Button.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import type { LocalRunnerPhase } from '@/lib/runners/local-runner-onboarding.ts';
import { useThisMachineTexts } from '@/lib/runners/this-machine-texts.ts';
import { RegistrationSteps } from './RegistrationSteps.tsx';

export interface OnboardingBlockProps {
  phase: LocalRunnerPhase;
  /**
   * Changes the texts only: the sentence and the button then speak of registering again, while the
   * button calls the same `onRegister`.
   */
  isStale: boolean;
  onRegister: () => void;
}

export function OnboardingBlock({ phase, isStale, onRegister }: OnboardingBlockProps) {
  const t = useTranslations('infra.localRunner');
  const machine = useThisMachineTexts();
  // The phase comes before `isStale`: work under way and a failure each have a label of their own,
  // and only otherwise does it matter whether there was a registration before. After an error the
  // same button serves as the retry.
  const buttonLabel = () => {
    if (phase.kind === 'installing') return t('working');
    if (phase.kind === 'error') return t('retry');
    return machine(isStale ? 'reRegister' : 'register');
  };
  return (
    <div className="flex flex-col gap-2 px-2">
      <p className="text-muted-foreground text-xs">{isStale ? t('stale') : t('offer')}</p>
      <Button
        type="button"
        size="sm"
        variant={phase.kind === 'error' ? 'outline' : 'secondary'}
        className="w-full"
        loading={phase.kind === 'installing'}
        onClick={onRegister}
      >
        {buttonLabel()}
      </Button>
      <RegistrationSteps phase={phase} />
    </div>
  );
}
