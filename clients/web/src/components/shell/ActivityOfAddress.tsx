// Sets the active activity when the address changes. A component of its own, so that the shell isn't rendered again with
// every address.
import { useEffect } from 'react';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { activityOfPath } from '@/lib/navigation/activity-routes.ts';
import { usePathname } from '@/lib/navigation/navigation.ts';

export function ActivityOfAddress() {
  const path = usePathname();
  useEffect(() => {
    const activity = activityOfPath(path);
    if (activity) useIDEStore.getState().setActiveActivity(activity);
  }, [path]);
  return null;
}
