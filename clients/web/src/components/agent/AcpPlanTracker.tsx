// The agent's plan, one chip a step.
import { Circle, CircleCheck, LoaderCircle } from 'lucide-react';
import { cn } from '@/components/ui/class-names.ts';
import type { AcpPlanStep } from '@/lib/acp/acp-session.ts';
import { useAcpSessionField } from '@/lib/acp/acp-session-store.ts';

/** A long plan scrolls: what the agent is at stays on view. */
const bringIntoView = (chip: HTMLElement | null) => chip?.scrollIntoView({ block: 'nearest' });

function StepChip({ title, status }: AcpPlanStep) {
  const look = 'size-3 shrink-0';
  const isDone = status === 'completed';
  const isUnderWay = status === 'in_progress';
  return (
    <li
      ref={isUnderWay ? bringIntoView : undefined}
      title={title}
      className={cn(
        'flex min-w-0 scroll-my-5 items-center gap-1 rounded-full px-2 py-0.5 text-xs',
        isDone && 'bg-success/10 text-success',
        isUnderWay && 'bg-info/10 text-info',
        !isDone && !isUnderWay && 'bg-muted text-muted-foreground',
      )}
    >
      {isDone ? (
        <CircleCheck aria-label="Done" className={look} />
      ) : isUnderWay ? (
        <LoaderCircle aria-label="Under way" className={cn(look, 'animate-spin')} />
      ) : (
        <Circle aria-label="To do" className={look} />
      )}
      <span className="truncate">{title}</span>
    </li>
  );
}

export function AcpPlanTracker({ podKey }: { podKey: string }) {
  const plan = useAcpSessionField(podKey, (session) => session.plan);
  if (plan.length === 0) return null;
  return (
    <section
      aria-label="Plan"
      className="flex max-h-24 shrink-0 gap-2 overflow-y-auto border-b px-4 py-2 text-muted-foreground text-xs"
    >
      <h3 className="sticky top-0 self-start py-0.5 font-medium">Plan</h3>
      <ol className="flex min-w-0 flex-wrap gap-1.5">
        {plan.map((step, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a step is known by its place in the plan
          <StepChip key={index} {...step} />
        ))}
      </ol>
    </section>
  );
}
