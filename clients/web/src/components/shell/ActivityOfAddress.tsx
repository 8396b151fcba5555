// The active activity follows the address, whichever link led there. A component of its own, so that no frame is drawn with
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
