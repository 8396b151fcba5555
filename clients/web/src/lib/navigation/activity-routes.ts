// Which route an activity opens, and which activity a route belongs to.
import { type ActivityId, isActivityId } from '@/lib/layout/activities.ts';

/** `slug` is the organisation's. Unknown activities open the workspace. */
export function activityRoute(activity: string, slug: string): string {
  if (activity === 'infra') return `/${slug}/infra?tab=runners`;
  return `/${slug}/${isActivityId(activity) ? activity : 'workspace'}`;
}

/** From the path segment after the organisation's slug. The personal settings belong to no organisation. */
export function activityOfPath(path: string): ActivityId | undefined {
  const [, first, second = ''] = path.split('/');
  if (first === 'settings') return 'settings';
  return isActivityId(second) ? second : undefined;
}
