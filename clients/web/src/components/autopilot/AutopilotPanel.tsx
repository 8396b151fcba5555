// The details of the autopilot that drives the selected pod: thinking, progress, history, and the buttons that control it.
import type { CachedAutopilotController } from '@corvantile/state/autopilot/autopilot-records.ts';
import { Bot, Brain, History, ListChecks, SquareTerminal } from 'lucide-react';
import { useEffect, useState } from 'react';
import { PanelHint } from '@/components/bottom-panel/PanelHint.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { Progress } from '@/components/ui/Progress.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useAutopilotControllerByPodKey, useAutopilotThinking } from '@/lib/autopilot/autopilot-store.ts';
import { phaseLook } from './autopilot-phases.ts';
import { ControlButtons } from './ControlButtons.tsx';
import { normalizeDecisionType } from './control-agent-decision.ts';
import { HistoryTab } from './HistoryTab.tsx';
import { ProgressTab } from './ProgressTab.tsx';
import { ThinkingTab } from './ThinkingTab.tsx';

export interface AutopilotPanelContentProps {
  /** Null when no pod is selected. */
  podKey: string | null;
  className?: string;
}

/**
 * Picks one of three views: no pod, a pod without an autopilot, or the controller's details. The
 * lookup is a hook and therefore runs before the first return, even with a null podKey. Whatever
 * needs a controller is in ControllerView, whose own hooks then run only when there is one.
 */
export function AutopilotPanelContent({ podKey, className }: AutopilotPanelContentProps) {
  const controller = useAutopilotControllerByPodKey(podKey);
  if (!podKey) return <PanelHint icon={<SquareTerminal />} text="Select a Pod first" />;
  if (!controller) {
    return (
      <PanelHint
        icon={<Bot />}
        text="No active Autopilot for this Pod"
        detail="Click the Bot icon in terminal header to start"
      />
    );
  }
  // There is no React key here, so going straight from one controller to another keeps the same
  // instance, and with it the chosen tab.
  return <ControllerView controller={controller} className={className} />;
}

/**
 * Each value must equal that of a TabsContent below, or its button opens an empty panel. The
 * effect in ControllerView also names 'thinking' directly.
 */
const TABS = [
  { value: 'thinking', label: 'Thinking', icon: Brain },
  { value: 'progress', label: 'Progress', icon: ListChecks },
  { value: 'history', label: 'History', icon: History },
];

interface ControllerViewProps {
  controller: CachedAutopilotController;
  className?: string;
}

function ControllerView({ controller, className }: ControllerViewProps) {
  const { autopilot_controller_key: key, phase, current_iteration, max_iterations } = controller;
  // Thinking is stored by controller key, not by pod key. It can be missing, so reads of it here
  // use optional chaining.
  const thinking = useAutopilotThinking(key);
  const [tab, setTab] = useState('thinking');
  // Reduced to a boolean so that the effect below depends on the need for help itself and not on
  // each new thinking record.
  const needsHelp = normalizeDecisionType(thinking?.decision_type) === 'need_help';
  // Brings the thinking tab to the front at the moment help becomes necessary. While needsHelp
  // stays true the effect doesn't run again, so the user can open History and isn't pulled back by
  // the next record. Only a change to false and back to true switches the tab once more.
  useEffect(() => {
    if (needsHelp) setTab('thinking');
  }, [needsHelp]);

  // The label, icon and colour depend on the phase alone. A need for help changes the tab here but
  // not this heading, unlike in the status bar, which swaps its whole look.
  const { label, icon: Icon, color, spins } = phaseLook(phase);
  return (
    <Tabs value={tab} onValueChange={setTab} className={cn('flex h-full flex-col', className)}>
      <div className="flex min-h-10 shrink-0 flex-wrap items-center gap-x-3 gap-y-1 border-b px-3 py-1.5">
        <span className={cn('flex items-center gap-1.5 font-medium', color)}>
          <Icon className={cn('size-4', spins && 'animate-spin')} />
          {label}
        </span>
        <span className="flex items-center gap-2">
          <Progress
            aria-label="Iterations"
            value={current_iteration}
            max={max_iterations}
            className="h-1.5 w-24"
          />
          <span className="text-muted-foreground text-xs tabular-nums">
            {current_iteration}/{max_iterations}
          </span>
        </span>
        <ControlButtons autopilotController={controller} />
        <TabsList size="sm" className="ml-auto">
          {TABS.map(({ value, label: name, icon: TabIcon }) => (
            <TabsTrigger key={value} value={value}>
              <TabIcon />
              {name}
            </TabsTrigger>
          ))}
        </TabsList>
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto p-3">
        <TabsContent value="thinking" className="mt-0 h-full">
          <ThinkingTab thinking={thinking} />
        </TabsContent>
        <TabsContent value="progress" className="mt-0 h-full">
          <ProgressTab thinking={thinking} />
        </TabsContent>
        <TabsContent value="history" className="mt-0 h-full">
          <HistoryTab autopilotControllerKey={key} />
        </TabsContent>
      </div>
    </Tabs>
  );
}
