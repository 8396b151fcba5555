// The strip above an agent panel: what the agent does, whose agent it is, and what can be done with the pane.
import { HeaderActions } from '@/components/workspace/HeaderActions.tsx';
import { PaneHeader } from '@/components/workspace/PaneHeader.tsx';
import { hasEnded } from '@/components/workspace/use-pod-status.ts';
import { useAcpSessionField } from '@/lib/acp/acp-session-store.ts';

const DOTS: Readonly<Record<string, { dotClass: string; dotLabel: string }>> = {
  processing: { dotClass: 'animate-pulse bg-info', dotLabel: 'Working' },
  waiting_permission: { dotClass: 'animate-pulse bg-warning', dotLabel: 'Waiting for you' },
  initializing: { dotClass: 'animate-pulse bg-info/60', dotLabel: 'Starting' },
  stopped: { dotClass: 'bg-boundary', dotLabel: 'Stopped' },
};
const READY = { dotClass: 'bg-success', dotLabel: 'Ready' };

export interface AgentPanelHeaderProps {
  podKey: string;
  podStatus: string;
  isMaximized: boolean;
  onPopout?: () => void;
  onSplitRight?: () => void;
  onSplitDown?: () => void;
  onMaximize: () => void;
  onClose?: () => void;
}

export function AgentPanelHeader({ podKey, podStatus, ...actions }: AgentPanelHeaderProps) {
  const lastState = useAcpSessionField(podKey, (session) => session.state);
  // An agent ends with its pod, whatever it did last.
  const state = hasEnded({ podStatus }) ? 'stopped' : lastState;
  return (
    <PaneHeader podKey={podKey} {...((Object.hasOwn(DOTS, state) && DOTS[state]) || READY)}>
      <HeaderActions {...actions} />
    </PaneHeader>
  );
}
