// The activities of an organisation, in the order of the activity bar.
import type ide from '@/messages/en/ide.json';

export const ACTIVITIES = [
  {
    id: 'channels',
    label: 'Channels',
    icon: 'message-square',
    group: 'comm',
    mobileVisible: true,
    mobileOrder: 1,
  },
  { id: 'blocks', label: 'Blocks', icon: 'blocks', group: 'comm', mobileVisible: false },
  { id: 'mesh', label: 'Mesh', icon: 'network', group: 'comm', mobileVisible: true, mobileOrder: 2 },
  {
    id: 'workspace',
    label: 'Workspace',
    icon: 'terminal',
    group: 'build',
    mobileVisible: true,
    mobileOrder: 3,
  },
  { id: 'tickets', label: 'Tickets', icon: 'ticket', group: 'build', mobileVisible: true, mobileOrder: 4 },
  { id: 'loops', label: 'Loops', icon: 'repeat', group: 'build', mobileVisible: false },
  { id: 'infra', label: 'Infra', icon: 'layers', group: 'ops', mobileVisible: false },
  { id: 'settings', label: 'Settings', icon: 'settings', group: 'system', mobileVisible: false },
] as const satisfies readonly ActivityEntry[];

/** Activities without an entry in the activity bar, which have only an address. */
const ADDRESSES_ONLY = ['repositories', 'runners'] as const satisfies readonly NamedActivity[];

/** Screens show the catalog's text "ide.activities.<id>", so each has one. */
type NamedActivity = Exclude<keyof typeof ide.ide.activities, 'help'>;

interface ActivityEntry {
  id: NamedActivity;
  /** The English name. */
  label: string;
  icon: string;
  /** The activity bar shows a divider between groups. */
  group: string;
  mobileVisible: boolean;
  mobileOrder?: number;
}

export type ActivityId = (typeof ACTIVITIES)[number]['id'] | (typeof ADDRESSES_ONLY)[number];

const ACTIVITY_IDS: ReadonlySet<string> = new Set([...ACTIVITIES.map(({ id }) => id), ...ADDRESSES_ONLY]);

/** For stored and typed values, which may name an unknown activity. */
export function isActivityId(value: string): value is ActivityId {
  return ACTIVITY_IDS.has(value);
}

export interface Activity extends ActivityEntry {
  id: (typeof ACTIVITIES)[number]['id'];
  icon: (typeof ACTIVITIES)[number]['icon'];
}

const LAST = 99;

/** The tabs of the narrow shell, in their order there. */
export function getMobileActivities(): Activity[] {
  const activities: readonly Activity[] = ACTIVITIES;
  return activities
    .filter((activity) => activity.mobileVisible)
    .sort((a, b) => (a.mobileOrder ?? LAST) - (b.mobileOrder ?? LAST));
}

export function getMoreMenuActivities(): Activity[] {
  return ACTIVITIES.filter((activity) => !activity.mobileVisible);
}
