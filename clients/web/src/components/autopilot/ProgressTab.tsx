// The steps that the control agent considers done, and those that are left.
import type { CachedAutopilotThinking } from '@corvantile/state/autopilot/autopilot-records.ts';
import { Check, Circle, CircleCheck, Clock, ListChecks } from 'lucide-react';
import type { ReactNode } from 'react';
import { PanelHint } from '@/components/bottom-panel/PanelHint.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { Progress } from '@/components/ui/Progress.tsx';

/**
 * Draws the progress part of the agent's last thinking: a heading with the percentage, a bar, and
 * two lists of steps side by side. No thinking, or thinking without progress, gives a hint
 * instead. Both lists go through the same helper, which draws nothing for an empty one. The
 * component holds no state, so it changes only with the thinking that is passed in.
 */
export function ProgressTab({ thinking }: { thinking: CachedAutopilotThinking | null }) {
  const progress = thinking?.progress;
  if (!progress) return <PanelHint icon={<ListChecks />} text="No progress data available" />;
  // A missing percentage counts as 0, and 0 hides both the number and the bar. With 40, the
  // heading reads "40%" beside it and the bar stands at 40.
  const { percent = 0 } = progress;
  return (
    <div className="flex flex-col gap-3">
      <div className="flex flex-col gap-1.5">
        <div className="flex items-baseline gap-3">
          <h4 className="min-w-0 flex-1 font-medium">{progress.summary || 'Task Progress'}</h4>
          {percent > 0 && <span className="text-muted-foreground text-xs tabular-nums">{percent}%</span>}
        </div>
        {percent > 0 && <Progress aria-label="Task" value={percent} className="h-1.5" />}
      </div>
      <div className="grid grid-flow-col gap-4 [grid-auto-columns:minmax(0,1fr)]">
        <Steps
          title="Completed"
          titleIcon={<CircleCheck className="text-success" />}
          steps={progress.completed_steps}
          stepIcon={<Check className="text-success" />}
        />
        <Steps
          title="Remaining"
          titleIcon={<Clock className="text-muted-foreground" />}
          steps={progress.remaining_steps}
          stepIcon={<Circle className="text-muted-foreground" />}
          className="text-muted-foreground"
        />
      </div>
    </div>
  );
}

/**
 * The steps may be undefined, because the agent's record need not have both lists.
 */
interface StepsProps {
  title: string;
  titleIcon: ReactNode;
  steps: readonly string[] | undefined;
  stepIcon: ReactNode;
  className?: string;
}

/**
 * A missing list becomes an empty one, and an empty one returns null, so no title with "(0)"
 * appears. The grid around it makes its columns from the sections that exist, so a single list
 * gets the full width.
 */
function Steps({ title, titleIcon, steps = [], stepIcon, className }: StepsProps) {
  if (steps.length === 0) return null;
  return (
    <section>
      <h4 className="mb-1 flex items-center gap-1.5 font-medium text-xs [&_svg]:size-3.5">
        {titleIcon}
        {title} ({steps.length})
      </h4>
      <ul
        className={cn(
          'flex flex-col gap-1 text-xs [&_svg]:mt-0.5 [&_svg]:size-3 [&_svg]:shrink-0',
          className,
        )}
      >
        {steps.map((step, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same step may stand twice in the list
          <li key={index} className="flex gap-1.5">
            {stepIcon}
            <span title={step} className="line-clamp-2">
              {step}
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}
