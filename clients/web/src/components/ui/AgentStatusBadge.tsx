// What the agent of a running pod is doing: as a dot, inline, or as a tag.
import { getAgentStatusInfo } from '@/lib/mesh/status-info.ts';
import { cn } from './class-names.ts';
import { StateTag } from './StateTag.tsx';

/**
 * Looks up the label, colours and icon for an agent's status once, then draws them in one of three
 * forms, the tag being the default. The status of the pod decides first whether anything is shown.
 */
export interface AgentStatusBadgeProps {
  agentStatus: string;
  podStatus: string;
  variant?: 'badge' | 'dot' | 'inline';
  className?: string;
}

export function AgentStatusBadge({
  agentStatus,
  podStatus,
  variant = 'badge',
  className,
}: AgentStatusBadgeProps) {
  // An agent's status has no meaning here unless its pod is running, so nothing is rendered.
  if (podStatus !== 'running') return null;
  const { label, tone, color, dotColor, icon: Icon } = getAgentStatusInfo(agentStatus);
  // The dot has no text, so its label becomes the tooltip and the accessible name.
  if (variant === 'dot') {
    return (
      <span
        role="img"
        title={label}
        aria-label={label}
        className={cn(
          'inline-block size-2 shrink-0 rounded-full',
          dotColor,
          agentStatus === 'executing' && 'animate-pulse',
          className,
        )}
      />
    );
  }
  if (variant === 'inline') {
    return (
      <span className={cn('inline-flex items-center gap-1.5 text-control', color, className)}>
        <Icon className="size-3.5" />
        {label}
      </span>
    );
  }
  return (
    <StateTag tone={tone} icon={<Icon />} className={className}>
      {label}
    </StateTag>
  );
}
