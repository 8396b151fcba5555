// One line above a pod that an autopilot drives: its progress, its last thought, and the buttons that control it.
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';
import { Brain, SquareArrowOutUpRight } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { Progress } from '@/components/ui/Progress.tsx';
import { useFirstPress } from '@/components/ui/use-first-press.ts';
import { usePodTitle } from '@/components/workspace/use-pod-title.ts';
import { useAutopilotThinking } from '@/lib/autopilot/autopilot-store.ts';
import { NEED_HELP, type PhaseLook, phaseLook } from './autopilot-phases.ts';
import { normalizeDecisionType } from './control-agent-decision.ts';
import { NO_REASONING, truncateReasoning } from './reasoning-text.ts';
import { steeringActions } from './steer-autopilot.ts';

/**
 * Draws the phase icon in a filled circle, with an optional pulsing ring behind it. The ring is
 * absolutely positioned and comes first, so the circle, which is positioned too, is painted over
 * it. Pulsing and spinning are independent: a look may have both, one or neither.
 */
function PhaseMark({ look }: { look: PhaseLook }) {
  const Icon = look.icon;
  return (
    <span className="relative flex size-4.5 shrink-0 items-center justify-center">
      {look.pulses && (
        <span className={cn('absolute -inset-0.5 animate-pulse rounded-full opacity-30', look.dotColor)} />
      )}
      <span className={cn('relative flex size-4.5 items-center justify-center rounded-full', look.fill)}>
        <Icon className={cn('size-3', look.spins && 'animate-spin')} />
      </span>
    </span>
  );
}

export interface AutopilotStatusBarProps {
  controller: CachedAutopilotController;
  /** Opens the panel with the details. Left out in windows without it. */
  onTogglePanel?: () => void;
  className?: string;
}

/**
 * Combines the controller's phase with the autopilot's latest thinking into one look, which
 * colours the bar, the mark and the label. The buttons come from steeringActions, so which of them
 * appear depends on the phase only, not on a need for help.
 */
export function AutopilotStatusBar({ controller, onTogglePanel, className }: AutopilotStatusBarProps) {
  const { autopilot_controller_key: key, phase, current_iteration, max_iterations } = controller;
  const thinking = useAutopilotThinking(key);
  // Each steering button passes its click and its label to this check first. When the check
  // returns a falsy value, run is not called and the click has no effect.
  const isMeant = useFirstPress();
  // Help is needed either because the phase says so or because the last decision asks for it. The
  // second case matters when the phase has not changed: a decision of need_help turns the bar to
  // the attention colours in any phase.
  const needsHelp =
    phase === 'waiting_approval' || normalizeDecisionType(thinking?.decision_type) === 'need_help';
  // The help look replaces the label, icon and colours, but whether the mark pulses still follows
  // the phase. The order counts: pulses has to come after the spread, or the value in NEED_HELP
  // would win. A phase that pulses therefore keeps pulsing in the help colours.
  const look = needsHelp ? { ...NEED_HELP, pulses: phaseLook(phase).pulses } : phaseLook(phase);
  // As the bar narrows, the thought disappears first, then the progress bar, and below 110px the
  // iteration count as well. The label is cut off with dots, while the buttons keep their size.
  // The title for aria-label comes from a hook called inside this JSX, so no early return may be
  // placed above.
  return (
    <section
      aria-label={`Autopilot: ${usePodTitle(controller.pod_key)}`}
      className={cn(
        '@container flex h-8 shrink-0 items-center gap-2 border-b pr-1 pl-2.5',
        look.bgColor,
        needsHelp && 'border-attention/60',
        className,
      )}
    >
      <span className={cn('flex min-w-0 items-center gap-2 font-medium text-xs', look.color)}>
        <PhaseMark look={look} />
        <span className="truncate">{look.label}</span>
      </span>
      <span className="flex shrink-0 items-center gap-2 @max-[110px]:hidden">
        <Progress
          aria-label="Iterations"
          value={current_iteration}
          max={max_iterations}
          className={cn(
            'h-1.5 w-12 md:w-20 @max-xs:hidden',
            needsHelp && 'bg-attention/20 [&>div]:bg-attention',
          )}
        />
        <span className="text-muted-foreground text-xs tabular-nums">
          {current_iteration}/{max_iterations}
        </span>
      </span>
      <span
        title={thinking?.reasoning || NO_REASONING}
        className="hidden min-w-0 flex-1 items-center gap-1.5 text-muted-foreground text-xs md:flex @max-md:hidden"
      >
        <Brain className="size-3.5 shrink-0" />
        <span className="truncate">{truncateReasoning(thinking?.reasoning)}</span>
      </span>
      <span className="ml-auto flex shrink-0 items-center">
        {onTogglePanel && (
          <IconButton label="View Details" className="size-6" onClick={onTogglePanel}>
            <SquareArrowOutUpRight className="size-3.5" />
          </IconButton>
        )}
        {steeringActions(phase).map(({ longLabel, icon: Icon, color, run }) => (
          <IconButton
            key={longLabel}
            label={longLabel}
            className={cn('size-6', color)}
            onClick={(event) => isMeant(event, longLabel) && run(key)}
          >
            <Icon className="size-3.5" />
          </IconButton>
        ))}
      </span>
    </section>
  );
}
