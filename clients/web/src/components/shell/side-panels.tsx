// The table of side panels, each loaded on demand. Add further ones here.
import type { ComponentType, ReactNode } from 'react';
import { type OnDemand, onDemand } from '@/components/ui/on-demand.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { asScreen } from '@/lib/drafts/screen-context.tsx';
import { type ActivityId, isActivityId } from '@/lib/layout/activities.ts';

/** What side panels can ask of their shell. */
export interface SidePanelCallbacks {
  className?: string;
  onCreatePod: () => void;
  onAddRunner: () => void;
  onImportRepo: () => void;
  /** Only in a wide window: the narrow one has no panel for channels. */
  onCreateChannel?: () => void;
  /** Only in a narrow window: the panel closes once a pod was terminated. */
  onTerminatePod?: () => void;
}

const panel = (
  load: () => Promise<{ default: ComponentType<SidePanelCallbacks> }>,
  waiting = <SkeletonRows className="p-2" withIcon />,
) => onDemand(async () => ({ default: asScreen((await load()).default) }), waiting);

const SIDE_PANELS: Record<ActivityId, OnDemand<SidePanelCallbacks>> = {
  workspace: panel(
    () => import('@/components/pods/PodsSidebarContent.tsx'),
    // At the position and height of the pods.
    <SkeletonRows className="px-2 pt-31" rowClassName="h-12.5" withIcon />,
  ),
  infra: panel(() => import('@/components/runners/InfraSidebarContent.tsx')),
  runners: panel(() => import('@/components/runners/RunnersSidebarContent.tsx')),
  repositories: panel(() => import('@/components/repositories/RepositoriesSidebarContent.tsx')),
  channels: panel(() => import('@/components/channels/ChannelsSidebarContent.tsx')),
  blocks: panel(() => import('@/components/blocks/BlocksSidebar.tsx')),
  tickets: panel(() => import('@/components/tickets/sidebar/TicketsSidebarContent.tsx')),
  loops: panel(() => import('@/components/loops/LoopsSidebarContent.tsx')),
  mesh: panel(() => import('@/components/mesh/MeshSidebarContent.tsx')),
  settings: panel(() => import('@/components/settings/SettingsSidebarContent.tsx')),
};

/** The shell loads all of them in advance, so panels must not import heavy libraries. */
export const sidePanels = Object.values(SIDE_PANELS);

/** Activities whose panel is available in a narrow window as well. */
const MOBILE_PANELS = new Set(['workspace', 'tickets', 'mesh', 'repositories', 'runners', 'settings']);

export function getDesktopSidebarContent(activity: string, callbacks: SidePanelCallbacks): ReactNode {
  if (!isActivityId(activity)) return null;
  const Panel = SIDE_PANELS[activity];
  return <Panel key={activity} {...callbacks} />;
}

export function getMobileSidebarContent(activity: string, callbacks: SidePanelCallbacks): ReactNode {
  return MOBILE_PANELS.has(activity) ? getDesktopSidebarContent(activity, callbacks) : null;
}
