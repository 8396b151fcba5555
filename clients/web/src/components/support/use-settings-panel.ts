// The support pages belong to the settings: their side panel is shown however the user has opened the page.
import { useEffect } from 'react';
import { useIDEStore } from '@/lib/layout/ide-store.ts';

export function useSettingsPanel(): void {
  useEffect(() => useIDEStore.getState().setActiveActivity('settings'), []);
}
