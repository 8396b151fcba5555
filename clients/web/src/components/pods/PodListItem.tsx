// A pod in the side panel. A click opens its pane, a secondary click its menu.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { SquareTerminal } from 'lucide-react';
import { AgentStatusBadge } from '@/components/ui/AgentStatusBadge.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { chosenRowLook, rowLook } from '@/components/ui/row-look.ts';
import { getPodDisplayName } from '@/lib/pods/pod-display-name.ts';
import { getStatusIcon } from './pod-status-icon.tsx';
import { SidebarPodContextMenu } from './SidebarPodContextMenu.tsx';
import { usePodStatusText } from './use-pod-status-text.ts';

export interface PodListItemProps {
  pod: CachedPod;
  /** A pane shows it. */
  isOpen: boolean;
  /** Its pane is the active one. */
  isActive: boolean;
  /**
   * A click anywhere on the row runs this, the second line and the icons included, since the whole
   * row is one button.
   */
  onClick: () => void;
  onTerminate: () => void;
  onRename: () => void;
  onShare: () => void;
  /**
   * Gets the wanted value, not the present one: the menu passes the opposite of `pod.perpetual`.
   */
  onTogglePerpetual: (perpetual: boolean) => void;
}

/**
 * The four menu callbacks are gathered in `menuActions` and go to the menu unchanged, so a prop
 * added to the interface but not taken out here ends up there as well. The button has to stay the
 * menu's single child, because the menu makes that element its trigger. For the background
 * `isActive` wins over `isOpen`: the active row gets the chosen look, another open one a faint
 * tint, the rest neither.
 */
export function PodListItem({ pod, isOpen, isActive, onClick, ...menuActions }: PodListItemProps) {
  // May be missing, in which case the row has no second line.
  const creator = pod.created_by?.name;
  // Serves only as the tooltip of the icon; the look of the icon is chosen from the raw status.
  const status = usePodStatusText(pod.status);
  return (
    <SidebarPodContextMenu pod={pod} {...menuActions}>
      <button
        type="button"
        aria-current={isActive ? 'location' : undefined}
        onClick={onClick}
        className={cn(
          rowLook,
          'h-auto min-h-8 w-full items-start py-1.5',
          isActive ? chosenRowLook : isOpen && 'bg-accent/35',
        )}
      >
        <span className="mt-0.5">{getStatusIcon(pod.status, pod.agent_status, status)}</span>
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-2">
            <span title={getPodDisplayName(pod, Infinity)} className="min-w-0 truncate font-mono text-sm">
              {getPodDisplayName(pod)}
            </span>
            <AgentStatusBadge
              variant="dot"
              agentStatus={pod.agent_status ?? ''}
              podStatus={pod.status}
              className="shrink-0"
            />
            {isOpen && <SquareTerminal className="ml-auto size-3.5 shrink-0 text-primary" />}
          </span>
          {creator && (
            <span className="block truncate font-normal text-muted-foreground text-xs">{creator}</span>
          )}
        </span>
      </button>
    </SidebarPodContextMenu>
  );
}
