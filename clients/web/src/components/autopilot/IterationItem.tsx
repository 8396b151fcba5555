// One iteration of an autopilot. A row with a summary opens.
import type { CachedAutopilotIteration } from '@corvantile/state/autopilot/autopilot-records.ts';
import {
  ChevronRight,
  CircleCheck,
  CircleX,
  FileText,
  LoaderCircle,
  type LucideIcon,
  Play,
  Send,
} from 'lucide-react';
import { useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import type { Tone } from '@/theme/tones.ts';
import { FilledBadge } from './FilledBadge.tsx';

/**
 * Draws one iteration as a row with a chevron, a badge for its phase and its number. The phase is
 * looked up in a fixed table, and the look found there goes straight into the badge as props. With
 * a summary the row is a button that shows or hides the text below it; that open state belongs to
 * the row and is lost when the row unmounts.
 */
interface StageLook {
  label: string;
  icon: LucideIcon;
  tone: Tone;
  spins?: boolean;
}

const STAGES: Readonly<Record<string, StageLook>> = {
  prompt: { label: 'Initial', icon: Send, tone: 'info' },
  started: { label: 'Started', icon: Play, tone: 'info' },
  control_running: { label: 'Running', icon: LoaderCircle, tone: 'warning', spins: true },
  action_sent: { label: 'Sent', icon: Send, tone: 'success' },
  completed: { label: 'Done', icon: CircleCheck, tone: 'success' },
  error: { label: 'Error', icon: CircleX, tone: 'destructive' },
};

/**
 * Only the table's own keys count, since a phase such as "constructor" would otherwise find a
 * member inherited from Object. An unknown phase shows its raw name in neutral.
 */
function stageLook(phase: string): StageLook {
  return (
    (Object.hasOwn(STAGES, phase) && STAGES[phase]) || {
      label: phase,
      icon: FileText,
      tone: 'neutral',
    }
  );
}

export function IterationItem({ iteration }: { iteration: CachedAutopilotIteration }) {
  const [isExpanded, setExpanded] = useState(false);
  const { summary } = iteration;
  const row = (
    <>
      <ChevronRight
        className={cn(
          'size-3.5 shrink-0 text-muted-foreground transition-transform',
          isExpanded && 'rotate-90',
          !summary && 'invisible',
        )}
      />
      <FilledBadge {...stageLook(iteration.phase)} />
      <span className="text-muted-foreground text-xs tabular-nums">#{iteration.iteration}</span>
    </>
  );
  // Without a summary there is nothing to open, so the row is no button. Its chevron is invisible
  // but still takes its room, which keeps the badges of all rows in line.
  if (!summary) return <li className="flex h-7 items-center gap-2 px-1">{row}</li>;
  return (
    <li>
      <button
        type="button"
        aria-expanded={isExpanded}
        onClick={() => setExpanded(!isExpanded)}
        className="focus-ring-inset flex h-7 w-full items-center gap-2 rounded-sm px-1 hover:bg-accent"
      >
        {row}
      </button>
      {isExpanded && (
        <p className="my-1 ml-2.5 whitespace-pre-wrap break-words border-l pl-4 text-xs">{summary}</p>
      )}
    </li>
  );
}
