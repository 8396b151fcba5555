// The strip above an agent panel: what the agent does, whose agent it is, and what can be done with the pane.
import { HeaderActions } from '@/components/workspace/HeaderActions.tsx';
import { PaneHeader } from '@/components/workspace/PaneHeader.tsx';
import { hasEnded } from '@/components/workspace/use-pod-status.ts';
import { useAcpSessionField } from '@/lib/acp/acp-session-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';

/** By what the agent does. In any other state it is ready. */
const DOTS: Readonly<Record<string, string>> = {
  processing: 'animate-pulse bg-info',
  waiting_permission: 'animate-pulse bg-warning',
  initializing: 'animate-pulse bg-info/60',
  stopped: 'bg-boundary',
  ready: 'bg-success',
};

/** An agent starts and ends with its pod, whatever it did last. */
function stateInPod(podStatus: string): string | undefined {
  if (hasEnded({ podStatus })) return 'stopped';
  return podStatus === 'initializing' ? podStatus : undefined;
}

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
  const t = useTranslations('acp.agentState');
  const lastState = useAcpSessionField(podKey, (session) => session.state);
  const state = stateInPod(podStatus) ?? lastState;
  const shown = Object.hasOwn(DOTS, state) ? state : 'ready';
  return (
    <PaneHeader podKey={podKey} dotClass={DOTS[shown]!} dotLabel={t(shown)}>
      <HeaderActions {...actions} />
    </PaneHeader>
  );
}
