// The part of a window's start-up that the first screen doesn't need: all services, and the stores that follow the host.
import type { AccountServices } from '@corvantile/desktop-adapter/account-services.ts';
import { installRealtimeMirror } from '@corvantile/desktop-adapter/realtime-mirror.ts';
import { createDesktopServiceProvider } from '@corvantile/desktop-adapter/service-provider.ts';
import { markServiceReady, registerServiceProvider } from '@corvantile/desktop-adapter/service-registry.ts';
import { storeTicks } from '@/lib/realtime/store-ticks.ts';

export function startPlatform(accounts: AccountServices): void {
  registerServiceProvider(createDesktopServiceProvider('', accounts));
  markServiceReady();
  installRealtimeMirror(storeTicks);
}
