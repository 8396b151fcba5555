// The user's own machine, below the list of runners: as a runner, or with a button that makes it one.
import { type ReactNode, useEffect, useRef } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { ConfirmDialog } from '@/components/ui/ConfirmDialog.tsx';
import { Spinner } from '@/components/ui/Spinner.tsx';
import { useConfirmDialog } from '@/components/ui/use-confirm-dialog.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useLocalRunnerOnboarding, useOrphanGrace } from '@/lib/runners/local-runner-onboarding.ts';
import { useRunners } from '@/lib/runners/runner-store.ts';
import { useThisMachineTexts } from '@/lib/runners/this-machine-texts.ts';
import { useAuthOrganizations, useCurrentOrg } from '@/lib/session/auth-store.ts';
import { machineStanding } from './machine-standing.ts';
import { OnboardingBlock } from './OnboardingBlock.tsx';
import { RegisteredRow } from './RegisteredRow.tsx';
import { RegistrationSteps } from './RegistrationSteps.tsx';
import { ReRegisterBlock } from './ReRegisterBlock.tsx';

/**
 * Draws the frame and leaves the rest to `Machine`, which is mounted only once the phase is no
 * longer 'loading'. Its hooks, the one for the grace period among them, therefore start when the
 * state of this machine is known.
 */
export function ThisMacSection() {
  const { unsupported, ...machine } = useLocalRunnerOnboarding();
  const t = useTranslations('infra.localRunner');
  const name = useThisMachineTexts()('name');
  const section = useRef<HTMLElement>(null);
  const isWorking = machine.phase.kind === 'installing';
  // Remembers the phase of the previous run of the effect, so that only the change from working to
  // not working moves the focus, and not the first render. The focus moves only if it has fallen
  // back to the body; a user who has gone elsewhere keeps their place.
  const wasWorking = useRef(isWorking);
  useEffect(() => {
    // The pressed button disappears when its work is done: what replaces it takes the focus.
    if (wasWorking.current && !isWorking && document.activeElement === document.body)
      section.current?.querySelector('button')?.focus();
    wasWorking.current = isWorking;
  }, [isWorking]);
  // Has to stay below the hooks, which React needs to run in the same order on every render.
  if (unsupported) return null;
  return (
    <section ref={section} aria-label={name} className="flex shrink-0 flex-col gap-1 border-t p-2 pb-3">
      <h3 className="px-2 font-medium text-muted-foreground text-xs uppercase">{name}</h3>
      {machine.phase.kind === 'loading' ? (
        <p className="flex h-8 items-center gap-2 px-2 text-muted-foreground text-xs">
          <Spinner size="sm" />
          {t('checking')}
        </p>
      ) : (
        <Machine {...machine} />
      )}
    </section>
  );
}

type MachineProps = Omit<ReturnType<typeof useLocalRunnerOnboarding>, 'unsupported'>;

/**
 * Two values decide what is shown: `standing` says where this machine belongs, and `phase` says
 * what is being done with it right now. `body` picks the main block, and the strip below it adds
 * the progress and at most one button.
 */
function Machine(props: MachineProps): ReactNode {
  const { registration, isRegistered, phase, onRegister, onReRegister, refresh } = props;
  const router = useRouter();
  const t = useTranslations('infra.localRunner');
  const common = useTranslations('common');
  const machine = useThisMachineTexts();
  const org = useCurrentOrg();
  const runners = useRunners();
  const graceIsOver = useOrphanGrace(isRegistered);
  const { confirm, dialogProps } = useConfirmDialog();
  // `||` rather than `??`, so that an empty name falls back to the slug as well.
  const orgName = org?.name || org?.slug || '';
  const organizations = useAuthOrganizations();
  // An owner that isn't among the user's organisations is shown as it stands.
  const nameOf = (owner: string) => organizations.find(({ slug }) => slug === owner)?.name || owner;
  const standing = machineStanding(registration, org?.slug ?? '', runners, graceIsOver);
  // Taken out as a plain string, so that the effect below runs when the status changes and not for
  // each new runner object.
  const runnerStatus = standing.kind === 'runner' ? standing.runner.status : undefined;
  // The runner has come or gone, perhaps by another window, so the state of its service is out of date.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `refresh` never changes
  useEffect(() => {
    if (runnerStatus) void refresh();
  }, [runnerStatus]);

  // The question says what the user gives up: the present owner if the machine belongs elsewhere,
  // otherwise the node that gets replaced. Nothing is changed unless the answer is yes.
  const askAndReRegister = async () => {
    const leaves =
      standing.kind === 'elsewhere'
        ? t('leavesOwner', { owner: nameOf(standing.owner) })
        : t('replacesRegistration', { nodeId: registration?.nodeId ?? '' });
    const confirmed = await confirm({
      variant: 'warning',
      title: machine('reRegisterTitle'),
      description: `${machine('becomesRunner', { organization: orgName })} ${leaves}`,
      confirmText: t('registerAgain'),
      cancelText: common('cancel'),
    });
    if (confirmed) await onReRegister();
  };

  // The checks build on each other: past the first three, what is left is a machine that belongs
  // elsewhere or whose runner is no longer known, and those two share the offer to register again.
  const body = () => {
    if (standing.kind === 'none') {
      // Tied to the idle phase, so the stale texts give way as soon as work starts or fails.
      const isStale = phase.kind === 'idle' && phase.status === 'stale';
      return <OnboardingBlock phase={phase} isStale={isStale} onRegister={onRegister} />;
    }
    if (standing.kind === 'runner') {
      const { runner } = standing;
      return (
        <RegisteredRow
          runner={runner}
          serviceRunning={phase.kind === 'idle' && phase.status === 'running'}
          onClick={() => org && router.push(`/${org.slug}/infra?tab=runners&id=${runner.id}`)}
        />
      );
    }
    // Offers no button itself. If this lasts beyond the grace period, `isStuck` adds one in the
    // strip below.
    if (standing.kind === 'syncing') {
      return <p className="px-2 text-muted-foreground text-xs">{t('syncing')}</p>;
    }
    // Under way or failed: the steps below say more.
    if (phase.kind !== 'idle') return null;
    const reason =
      standing.kind === 'elsewhere'
        ? machine('isRunnerOf', { owner: nameOf(standing.owner) })
        : t('notRecognized');
    return <ReRegisterBlock reason={reason} onReRegister={askAndReRegister} />;
  };

  /** The list of runners may not be loaded yet. After the grace period the user can register again all the same. */
  const isStuck = standing.kind === 'syncing' && graceIsOver && phase.kind === 'idle';
  // Starting the service goes through `onRegister`, the same call as the retry after an error, and
  // needs no confirmation as the runner stays with this organisation.
  const isStopped =
    standing.kind === 'runner' &&
    phase.kind === 'idle' &&
    (phase.status === 'stopped' || phase.status === 'not_installed');
  // The strip is left out for 'none', because `OnboardingBlock` already has the steps and a
  // button, which would otherwise appear twice. Its buttons exclude each other: one needs the
  // error phase and two the idle one, of which one needs a listed runner and the other a standing
  // of 'syncing'. The confirm dialog stays mounted beside every block.
  return (
    <>
      {body()}
      {standing.kind !== 'none' && (
        <div className="flex flex-col gap-2 px-2 empty:hidden">
          <RegistrationSteps phase={phase} />
          {phase.kind === 'error' && <WayOn label={t('retry')} onClick={onRegister} />}
          {isStopped && <WayOn label={t('startService')} onClick={onRegister} />}
          {isStuck && <WayOn label={machine('reRegister')} onClick={askAndReRegister} />}
        </div>
      )}
      <ConfirmDialog {...dialogProps} />
    </>
  );
}

/**
 * Gives the buttons of the strip one look; what a press does is up to the caller.
 */
function WayOn({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <Button type="button" size="sm" variant="outline" className="w-full" onClick={onClick}>
      {label}
    </Button>
  );
}
