// The icons, colours and labels of ticket statuses and priorities.
import {
  ChevronDown,
  ChevronUp,
  Circle,
  CircleCheck,
  CircleDashed,
  CircleDot,
  LoaderCircle,
  type LucideIcon,
  Minus,
  Timer,
  TriangleAlert,
} from 'lucide-react';
import { TONES, type Tone } from '@/theme/tones.ts';

export interface Look {
  label: string;
  tone: Tone;
  icon: LucideIcon;
}

/** In the order of the board's columns. */
export const STATUSES: Readonly<Record<string, Look>> = {
  backlog: { label: 'Backlog', tone: 'neutral', icon: CircleDashed },
  todo: { label: 'To Do', tone: 'info', icon: Circle },
  in_progress: { label: 'In Progress', tone: 'warning', icon: Timer },
  in_review: { label: 'In Review', tone: 'takeover', icon: CircleDot },
  done: { label: 'Done', tone: 'success', icon: CircleCheck },
};

/** From the lowest. */
export const PRIORITIES: Readonly<Record<string, Look>> = {
  none: { label: 'None', tone: 'neutral', icon: Minus },
  low: { label: 'Low', tone: 'info', icon: ChevronDown },
  medium: { label: 'Medium', tone: 'warning', icon: Minus },
  high: { label: 'High', tone: 'attention', icon: ChevronUp },
  urgent: { label: 'Urgent', tone: 'destructive', icon: TriangleAlert },
};

export const lookOf = (looks: Readonly<Record<string, Look>>, value: string): Look | undefined =>
  Object.hasOwn(looks, value) ? looks[value] : undefined;

export const statusOrder = Object.keys(STATUSES);
export const priorityOrder = Object.keys(PRIORITIES);

export interface KanbanColumn {
  status: string;
  /** The key of its title in the message catalogs. */
  labelKey: string;
  /** For the bar at the top and the dot before the title. */
  color: string;
}

export const KANBAN_COLUMNS: readonly KanbanColumn[] = Object.entries(STATUSES).map(([status, { tone }]) => ({
  status,
  labelKey: `tickets.status.${status}`,
  color: TONES[tone].dotColor,
}));

/** The status menu has different icons for these. */
const MENU_ICONS: Readonly<Record<string, LucideIcon>> = { in_progress: CircleDot, in_review: LoaderCircle };

/** For the menu of statuses. */
export const statusConfig: Readonly<Record<string, { icon: LucideIcon; color: string }>> = Object.fromEntries(
  Object.entries(STATUSES).map(([status, { icon, tone }]) => [
    status,
    { icon: MENU_ICONS[status] ?? icon, color: TONES[tone].color },
  ]),
);
