// Asks whether an autopilot whose circuit breaker has tripped gets more iterations or stops.
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';
import { Minus, Play, Plus, Square, TriangleAlert } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { timeLeft } from './approval-time.ts';
import { answerBreaker } from './steer-autopilot.ts';

export interface CircuitBreakerAlertProps {
  controller: CachedAutopilotController;
  /** Minutes after which the service stops a controller without an answer. */
  approvalTimeoutMin?: number;
  className?: string;
}

/** When this window first heard of each trip. The countdown goes on while the alert is not on show. */
const firstSeen = new Map<string, number>();

/** Counts from the controller's last iteration, or from the first time that the trip was seen if that isn't known. */
function useTimeLeft(controller: CachedAutopilotController, timeoutMin: number): string | undefined {
  // Stays undefined until the effect has run once, and the heading leaves out the timeout until
  // then.
  const [left, setLeft] = useState<string>();
  const { phase, last_iteration_at: since } = controller;
  const isWaiting = phase === 'waiting_approval';
  // Identifies one trip, not one controller. If a controller trips at iteration 10, is continued
  // and trips again at 15, the two keys differ, and the second countdown gets its own start.
  const trip = `${controller.autopilot_controller_key} ${controller.current_iteration}`;
  useEffect(() => {
    if (!isWaiting) return;
    // Only the first sighting is stored. An alert first shown at 12:00 and mounted again at 12:10
    // still counts from 12:00, so with a timeout of 30 minutes 20 are left, not 30.
    if (!firstSeen.has(trip)) firstSeen.set(trip, Date.now());
    // The assertion holds because the line above has just made sure that the map has an entry for
    // this trip.
    const start = since ? Date.parse(since) : firstSeen.get(trip)!;
    // Works out the rest from the clock on each tick instead of subtracting a second, so ticks
    // that the browser delays in a background window don't make the countdown wrong.
    const show = () => setLeft(timeLeft(start, timeoutMin, Date.now()));
    // The interval first fires after a second, and without this call the time would appear that
    // much later.
    show();
    const timer = setInterval(show, 1000);
    // Runs when the phase, the trip, the start or the timeout changes, and on unmounting.
    // Otherwise the old interval would go on writing its own time beside the new one.
    return () => clearInterval(timer);
  }, [isWaiting, trip, since, timeoutMin]);
  return left;
}

/**
 * Shows the reason for the trip and the two answers, but only in the phase waiting_approval. Both
 * answers go through answerBreaker. The component keeps no record that an answer was given, so it
 * disappears when the controller's phase changes.
 */
export function CircuitBreakerAlert({
  controller,
  approvalTimeoutMin = 30,
  className,
}: CircuitBreakerAlertProps) {
  // The minus button stops at 0, while the plus button has no upper limit here. Zero can be sent
  // too: it continues without extra iterations. The number goes along only with Continue, not with
  // Stop.
  const [additional, setAdditional] = useState(5);
  // As a hook it must run before the return below, in every phase. That is why it checks the phase
  // itself and starts no interval unless the controller is waiting.
  const left = useTimeLeft(controller, approvalTimeoutMin);
  if (controller.phase !== 'waiting_approval') return null;
  const key = controller.autopilot_controller_key;
  // The height limit of 70cqh refers to the nearest ancestor that is a size container, or to the
  // viewport if there is none. Only the upper part shrinks and scrolls, so the two answers stay in
  // view however long the reason is.
  return (
    <section
      role="alert"
      className={cn(
        'flex max-h-[70cqh] shrink-0 flex-col gap-2 border border-attention/40 bg-attention/10 px-3 py-2.5 low:gap-1 low:px-2 low:py-1.5 @max-[140px]:px-1.5',
        className,
      )}
    >
      {/* In a low pane it scrolls above the answers. */}
      <div className="flex min-h-0 flex-col gap-2 overflow-y-auto overflow-x-hidden low:gap-1">
        <div className="flex flex-wrap items-center gap-x-2 text-attention">
          <TriangleAlert className="size-4 shrink-0 @max-[140px]:hidden" />
          <h3 className="min-w-0 flex-1 font-semibold">Circuit Breaker Triggered</h3>
          {/* Announced once with the alert, not every second. */}
          {left && (
            <span aria-live="off" className="shrink-0 text-xs tabular-nums @max-[280px]:basis-full">
              Timeout: {left}
            </span>
          )}
        </div>
        <div>
          <p className="text-muted-foreground text-xs">Reason:</p>
          <p className="max-h-20 overflow-y-auto break-words">
            {controller.circuit_breaker.reason || 'Unknown reason'}
          </p>
        </div>
        <div className="flex flex-wrap items-center gap-2">
          <span className="text-muted-foreground text-xs">Add iterations:</span>
          <span className="flex items-center gap-2">
            <IconButton
              label="One less"
              variant="outline"
              className="size-6"
              onClick={() => setAdditional(Math.max(0, additional - 1))}
            >
              <Minus className="size-3.5" />
            </IconButton>
            <output aria-label="Iterations to add" className="min-w-6 text-center tabular-nums">
              {additional}
            </output>
            <IconButton
              label="One more"
              variant="outline"
              className="size-6"
              onClick={() => setAdditional(additional + 1)}
            >
              <Plus className="size-3.5" />
            </IconButton>
          </span>
        </div>
      </div>
      <div className="flex shrink-0 flex-wrap gap-2 low:flex-nowrap low:gap-1 @max-[280px]:not-low:flex-col @max-[280px]:not-low:flex-nowrap @max-[280px]:low:[&_svg]:hidden @max-[140px]:[&_svg]:hidden">
        <Button
          size="sm"
          variant="success"
          className="h-auto min-h-8 flex-1 whitespace-normal px-2 py-1"
          onClick={() => answerBreaker(key, { continue_execution: true, additional_iterations: additional })}
        >
          <Play />
          Continue Execution
        </Button>
        <Button
          size="sm"
          variant="destructive"
          className="h-auto min-h-8 flex-1 whitespace-normal px-2 py-1"
          onClick={() => answerBreaker(key, { continue_execution: false })}
        >
          <Square />
          Stop Task
        </Button>
      </div>
    </section>
  );
}
