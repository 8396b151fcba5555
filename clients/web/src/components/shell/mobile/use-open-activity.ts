// Opens an activity from a sliding panel, and closes the panel.
import { useCallback } from 'react';
import type { ActivityId } from '@/lib/layout/activities.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityRoute } from '@/lib/navigation/activity-routes.ts';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { useOrganizationSlug } from '../use-organization-slug.ts';

/**
 * The returned callback keeps its identity only while closePanel, router and slug keep theirs, so
 * a caller with an inline closePanel gets a new one on each render.
 */
export function useOpenActivity(closePanel: () => void): (activity: ActivityId) => void {
  const router = useRouter();
  const slug = useOrganizationSlug();
  return useCallback(
    (activity) => {
      // Read with getState, since a write needs no subscription to the store.
      useIDEStore.getState().setActiveActivity(activity);
      closePanel();
      router.push(activityRoute(activity, slug));
    },
    [closePanel, router, slug],
  );
}
