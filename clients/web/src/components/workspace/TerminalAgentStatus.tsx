// What the pod's agent is doing, beside the pane's title.
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import { usePod } from '@/lib/pods/pod-store.ts';

export function TerminalAgentStatus({ podKey }: { podKey: string }) {
  const pod = usePod(podKey);
  if (!pod) return null;
  return (
    <AgentStatusBadge
      variant="inline"
      agentStatus={pod.agent_status ?? ''}
      podStatus={pod.status}
      className="shrink-0 text-xs"
    />
  );
}
