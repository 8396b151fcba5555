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
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { TONES, type Tone } from '@/theme/tones.ts';

interface Look {
  label: string;
  tone: Tone;
  icon: LucideIcon;
}

/** In the order of the board's columns. */
const STATUSES: Readonly<Record<string, Look>> = {
  backlog: { label: 'Backlog', tone: 'neutral', icon: CircleDashed },
  todo: { label: 'To Do', tone: 'info', icon: Circle },
  in_progress: { label: 'In Progress', tone: 'warning', icon: Timer },
  in_review: { label: 'In Review', tone: 'takeover', icon: CircleDot },
  done: { label: 'Done', tone: 'success', icon: CircleCheck },
};

/** From the lowest. */
const PRIORITIES: Readonly<Record<string, Look>> = {
  none: { label: 'None', tone: 'neutral', icon: Minus },
  low: { label: 'Low', tone: 'info', icon: ChevronDown },
  medium: { label: 'Medium', tone: 'warning', icon: Minus },
  high: { label: 'High', tone: 'attention', icon: ChevronUp },
  urgent: { label: 'Urgent', tone: 'destructive', icon: TriangleAlert },
};

const lookOf = (looks: Readonly<Record<string, Look>>, value: string): Look | undefined =>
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

const SIZES = { xs: 'size-3', sm: 'size-3.5', md: 'size-4', lg: 'size-5' };
export type TicketIconSize = keyof typeof SIZES;

interface GlyphProps {
  size?: TicketIconSize;
  className?: string;
}

interface LookGlyphProps extends GlyphProps {
  look: Look;
  /** Shown while the pointer is over it. Screen readers read the label beside the glyph. */
  tooltip?: string;
}

function Glyph({ look: { icon: Icon, tone }, size = 'sm', className, tooltip }: LookGlyphProps) {
  return (
    <Icon aria-hidden className={cn('shrink-0', SIZES[size], TONES[tone].color, className)}>
      {tooltip && <title>{tooltip}</title>}
    </Icon>
  );
}

export function TicketStatusIcon({ status, ...rest }: GlyphProps & { status: string }) {
  return <Glyph look={lookOf(STATUSES, status) ?? STATUSES.backlog!} {...rest} />;
}

/** Two priorities have the same glyph, and differ in its colour alone. */
export function PriorityIcon({ priority, ...rest }: GlyphProps & { priority: string }) {
  const t = useTranslations('tickets.priority');
  const look = lookOf(PRIORITIES, priority);
  return <Glyph look={look ?? PRIORITIES.none!} tooltip={look ? t(priority) : priority} {...rest} />;
}

export interface DisplayInfo {
  label: string;
  tone: Tone;
  icon: ReactNode;
}

type Translate = (key: string) => string;

/** With a translator, the label is translated. */
export function getStatusDisplayInfo(status: string, option: Translate | TicketIconSize = 'sm'): DisplayInfo {
  const look = lookOf(STATUSES, status);
  const byCatalog = typeof option === 'function';
  return {
    label: byCatalog ? option(`tickets.status.${status}`) : (look?.label ?? status),
    tone: look?.tone ?? 'neutral',
    icon: <TicketStatusIcon status={status} size={byCatalog ? 'sm' : option} />,
  };
}

export function getPriorityDisplayInfo(
  priority: string,
  option: Translate | TicketIconSize = 'sm',
): DisplayInfo {
  const look = lookOf(PRIORITIES, priority);
  const byCatalog = typeof option === 'function';
  return {
    label: byCatalog ? option(`tickets.priority.${priority}`) : (look?.label ?? priority),
    tone: look?.tone ?? 'neutral',
    icon: <PriorityIcon priority={priority} size={byCatalog ? 'sm' : option} />,
  };
}
