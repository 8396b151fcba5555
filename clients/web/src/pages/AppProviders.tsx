// What every screen of a window stands on: theme, texts, updater state, and the gate that waits for the session.
import type { ReactNode } from 'react';
import { Toasts } from '@/components/shell/Toasts.tsx';
import { UpdateReminder } from '@/components/shell/UpdateReminder.tsx';
import { DesktopIntlProvider } from '@/lib/i18n/DesktopIntlProvider.tsx';
import { UpdaterProvider } from '@/lib/reminders/updater.tsx';
import { ThemeProvider } from '@/theme/theme-provider.tsx';
import { PlatformGate } from './PlatformGate.tsx';

export function AppProviders({ children }: { children?: ReactNode }) {
  return (
    <ThemeProvider>
      <DesktopIntlProvider>
        <UpdaterProvider>
          <PlatformGate>{children}</PlatformGate>
          <Toasts />
          <UpdateReminder />
        </UpdaterProvider>
      </DesktopIntlProvider>
    </ThemeProvider>
  );
}
