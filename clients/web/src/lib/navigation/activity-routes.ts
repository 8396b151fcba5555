// Which route an activity opens, and which activity a route belongs to.
import { type ActivityId, isActivityId } from '@/lib/layout/activities.ts';

/** `slug` is the organisation's. An unknown activity leads to the workspace. */
export function activityRoute(activity: string, slug: string): string {
  if (activity === 'infra') return `/${slug}/infra?tab=runners`;
  return `/${slug}/${isActivityId(activity) ? activity : 'workspace'}`;
}

/** The path segment after the organisation's slug; the personal settings stand outside of any organisation. */
export function activityOfPath(path: string): ActivityId | undefined {
  const [, first, second = ''] = path.split('/');
  if (first === 'settings') return 'settings';
  return isActivityId(second) ? second : undefined;
}
