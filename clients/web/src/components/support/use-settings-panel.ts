// The support pages belong to the settings, whose panel stands beside them however one came here: also back from elsewhere.
import { useEffect } from 'react';
import { useIDEStore } from '@/lib/layout/ide-store.ts';

export function useSettingsPanel(): void {
  useEffect(() => useIDEStore.getState().setActiveActivity('settings'), []);
}
