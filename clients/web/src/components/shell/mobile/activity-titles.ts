// The titles of the activities' side panels in a narrow window.
import { type ActivityId, isActivityId } from '@/lib/layout/activities.ts';

const TITLES: Readonly<Record<ActivityId, string>> = {
  workspace: 'Workspace',
  tickets: 'Tickets',
  channels: 'Channels',
  mesh: 'Mesh',
  repositories: 'Repositories',
  runners: 'Runners',
  settings: 'Settings',
  loops: 'Loops',
  blocks: 'Blocks',
  infra: 'Infra',
};

export function getActivityTitle(activity: string): string {
  return isActivityId(activity) ? TITLES[activity] : '';
}
