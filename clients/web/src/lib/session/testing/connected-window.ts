// A window without a browser, connected to a complete service on this machine, with the real host channels, core and
// transport. Only the screens are missing.

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AppState } from '@corvantile/core/app-state.ts';
import { buildDesktopApi } from '@corvantile/desktop/bridge/desktop-bridge.ts';
import { CoreBinding } from '@corvantile/desktop/main/core-binding.ts';
import { WindowRegistry } from '@corvantile/desktop/main/window-registry.ts';
import { StandInApp } from '@corvantile/desktop/stand-ins/stand-in-app.ts';
import { createDesktopServiceProvider } from '@corvantile/desktop-adapter/service-provider.ts';
import {
  markServiceReady,
  registerServiceProvider,
  setPlatformInit,
} from '@corvantile/desktop-adapter/service-registry.ts';
import type { DesktopApi } from '@corvantile/host-contract/desktop-api.ts';
import { type LocalService, startLocalService } from '@corvantile/local-service/local-service.ts';
import { useAuthStore } from '../auth-store.ts';

export interface ConnectedWindow {
  readonly service: LocalService;
  /** The names of the service methods and core methods that this window has called. */
  readonly called: string[];
  /** Opens a further window of the same application, and returns its bridge. */
  openAnother(): DesktopApi;
  close(): Promise<void>;
}

const asValues = (value: unknown) => (ArrayBuffer.isView(value) ? [...(value as Uint8Array)] : value);

/** Signed in as the owner of the demonstration organisation. */
export async function openConnectedWindow(): Promise<ConnectedWindow> {
  // Slow agents, so that tests have enough time to stop one.
  const service = await startLocalService({ agentPaceMs: 100 });
  const storage = mkdtempSync(join(tmpdir(), 'corvantile-window-'));
  const app = new StandInApp();
  const registry = new WindowRegistry();
  const binding = new CoreBinding(app, registry, new AppState(service.address, storage), service.address);
  const called: string[] = [];

  const openPage = (log?: string[]): DesktopApi => {
    const size = { width: 1, height: 1, minWidth: 1, minHeight: 1 };
    const page = app.createWindow({ ...size, title: '' });
    registry.register(page, 'secondary');
    const listeners = new Set<[channel: string, listener: (payload: unknown) => void]>();
    page.send = async (channel, payload) => {
      for (const [name, listener] of listeners) if (name === channel) listener(payload);
    };
    return buildDesktopApi({
      platform: 'linux',
      startArguments: [],
      readSync: (channel) => (channel === 'serverConfig:getActiveUrlSync' ? service.address : {}),
      async request(channel, ...args) {
        log?.push(String(channel === 'connectCall' ? args[1] : channel));
        // The simulated page has its own `Uint8Array` class: bytes are passed as arrays of numbers, which both sides accept.
        const answer = await app.request(page, channel, ...args.map(asValues));
        return asValues(answer);
      },
      onPush(channel, listener) {
        const entry: [string, typeof listener] = [channel, listener];
        listeners.add(entry);
        return () => listeners.delete(entry);
      },
      expose() {},
    });
  };

  app.handle('core:log', () => {});
  window.desktopApi = openPage(called);
  setPlatformInit(async () => {
    registerServiceProvider(createDesktopServiceProvider());
    markServiceReady();
  });
  await useAuthStore.getState().login(service.signIn.email, service.signIn.password);

  return {
    service,
    called,
    openAnother: () => openPage(),
    async close() {
      await binding.dispose();
      await service.stop();
      rmSync(storage, { recursive: true, force: true });
    },
  };
}
