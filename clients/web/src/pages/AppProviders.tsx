// The providers around every screen: theme, texts, updater state, and the gate that waits for the session.
import type { ReactNode } from 'react';
import { UpdateReminder } from '@/components/shell/UpdateReminder.tsx';
import { Announcer } from '@/components/ui/Announcer.tsx';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { DesktopIntlProvider } from '@/lib/i18n/DesktopIntlProvider.tsx';
import { UpdaterProvider } from '@/lib/reminders/updater.tsx';
import { ThemeProvider } from '@/theme/theme-provider.tsx';
import { PlatformGate } from './PlatformGate.tsx';

/** Loaded on demand: there are no toasts before the first screen. */
const Toasts = onDemand(async () => ({ default: (await import('@/components/shell/Toasts.tsx')).Toasts }));

export function AppProviders({ children }: { children?: ReactNode }) {
  return (
    <ThemeProvider>
      <DesktopIntlProvider>
        <UpdaterProvider>
          <PlatformGate>{children}</PlatformGate>
          <Toasts />
          <Announcer />
          <UpdateReminder />
        </UpdaterProvider>
      </DesktopIntlProvider>
    </ThemeProvider>
  );
}
