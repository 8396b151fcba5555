// The control agent's latest decision: its reasons, its next action, and where it needs the user's help.
import type { CachedAutopilotThinking } from '@corvantile/state/autopilot/autopilot-records.ts';
import { Brain, Clock, Eye, type LucideIcon, MessageSquare, Send, TriangleAlert } from 'lucide-react';
import { PanelHint } from '@/components/bottom-panel/PanelHint.tsx';
import { DECISION_LOOKS, normalizeDecisionType } from './control-agent-decision.ts';
import { FilledBadge } from './FilledBadge.tsx';

/**
 * Draws the agent's last thinking from top to bottom: the decision with its iteration and
 * confidence, the reasoning, the next action, and the call for help. The decision is first
 * normalized to one of the known ones, so its look is always found. Action and help are optional,
 * and each has its own component that takes the fields of the record as props. This table gives
 * the action its label and icon.
 */
const ACTIONS: Readonly<Record<string, { label: string; icon: LucideIcon }>> = {
  observe: { label: 'Observing', icon: Eye },
  send_input: { label: 'Sending Input', icon: Send },
  wait: { label: 'Waiting', icon: Clock },
  none: { label: 'No Action', icon: MessageSquare },
};

export function ThinkingTab({ thinking }: { thinking: CachedAutopilotThinking | null }) {
  if (!thinking) return <PanelHint icon={<Brain />} text="Waiting for Control Agent..." />;
  // Confidence is a fraction that is shown as a rounded percentage: 0.856 becomes 86%. A missing
  // one counts as 0, and 0 hides the line, while 0.004 is above 0 and reads "0%".
  const { confidence = 0, action, help_request: help } = thinking;
  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center gap-2 text-muted-foreground text-xs">
        <FilledBadge {...DECISION_LOOKS[normalizeDecisionType(thinking.decision_type)]} />
        <span className="tabular-nums">Iteration #{thinking.iteration}</span>
        {confidence > 0 && (
          <span className="ml-auto tabular-nums">Confidence: {Math.round(confidence * 100)}%</span>
        )}
      </div>
      <section>
        <h4 className="text-muted-foreground text-xs">Reasoning</h4>
        <p className="whitespace-pre-wrap break-words">{thinking.reasoning ?? ''}</p>
      </section>
      {action && <ActionBox {...action} />}
      {help && <HelpRequest {...help} />}
    </div>
  );
}

/**
 * An action with a missing or unknown type draws nothing at all, even when it has content or a
 * reason.
 */
function ActionBox({ type = '', content, reason }: NonNullable<CachedAutopilotThinking['action']>) {
  // The own-key check keeps a type such as "toString" from finding an inherited member, which has
  // no icon to draw.
  const look = Object.hasOwn(ACTIONS, type) ? ACTIONS[type] : undefined;
  if (!look) return null;
  const Icon = look.icon;
  return (
    <section className="rounded-md border bg-muted/50 px-3 py-2">
      <h4 className="flex items-center gap-1.5 font-medium text-xs">
        <Icon className="size-3.5 text-muted-foreground" />
        {look.label}
      </h4>
      {content && <p className="mt-1 whitespace-pre-wrap break-all font-mono text-xs">{content}</p>}
      {reason && <p className="mt-1 text-muted-foreground text-xs">{reason}</p>}
    </section>
  );
}

/** Scrolled into view: it is the last part, and the reason why the panel was opened. */
const bringIntoView = (section: HTMLElement | null) => section?.scrollIntoView({ block: 'nearest' });

function HelpRequest({
  reason,
  context,
  terminal_excerpt: excerpt,
}: NonNullable<CachedAutopilotThinking['help_request']>) {
  // The ref is a constant of the module, so React calls it when the section mounts and not on each
  // render. A function written inline here would be new each time and would scroll the panel back
  // with every update. React may also call it with null on unmount, hence the optional call.
  return (
    <section
      ref={bringIntoView}
      className="flex flex-col gap-1.5 rounded-md border border-attention/40 bg-attention/10 px-3 py-2"
    >
      <h4 className="flex items-center gap-1.5 font-semibold text-attention">
        <TriangleAlert className="size-4" />
        Help Needed
      </h4>
      <p className="break-words">{reason}</p>
      {context && <p className="break-words text-muted-foreground text-xs">Context: {context}</p>}
      {excerpt && (
        <pre className="max-h-24 overflow-y-auto whitespace-pre-wrap break-all rounded-sm bg-[#1e1e1e] px-2 py-1.5 font-mono text-[#d4d4d4] text-xs">
          {excerpt}
        </pre>
      )}
    </section>
  );
}
