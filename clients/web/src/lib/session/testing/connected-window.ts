// A window without a browser, connected to a complete service on this machine: the real core answers the requests that
// the host would pass on, over the real transport.

import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { AppState } from '@corvantile/core/app-state.ts';
import { callConnect } from '@corvantile/core/connect-transport.ts';
import { createDesktopServiceProvider } from '@corvantile/desktop-adapter/service-provider.ts';
import {
  markServiceReady,
  registerServiceProvider,
  setPlatformInit,
} from '@corvantile/desktop-adapter/service-registry.ts';
import type { DesktopApi } from '@corvantile/host-contract/desktop-api.ts';
import { type LocalService, startLocalService } from '@corvantile/local-service/local-service.ts';
import { useAuthStore } from '../auth-store.ts';

type ConnectCall = [service: string, method: string, request: Uint8Array];

export interface ConnectedWindow {
  readonly service: LocalService;
  close(): Promise<void>;
}

/** Signed in as the owner of the demonstration organisation. */
export async function openConnectedWindow(): Promise<ConnectedWindow> {
  const service = await startLocalService();
  const storage = mkdtempSync(join(tmpdir(), 'corvantile-window-'));
  const core = new AppState(service.address, storage);
  const methods = core as unknown as Record<string, (...args: unknown[]) => unknown>;

  window.desktopApi = {
    apiUrl: service.address,
    async invoke(channel, ...args) {
      const answer = await (channel === 'connectCall'
        ? callConnect({ apiUrl: service.address, token: core.authGetToken() }, ...(args as ConnectCall))
        : methods[channel]?.call(core, ...args));
      // On its way into a page every byte array becomes one of the page's own.
      return ArrayBuffer.isView(answer) ? Uint8Array.from(answer as Uint8Array) : answer;
    },
  } as DesktopApi;
  setPlatformInit(async () => {
    registerServiceProvider(createDesktopServiceProvider());
    markServiceReady();
  });
  await useAuthStore.getState().login(service.signIn.email, service.signIn.password);

  return {
    service,
    async close() {
      await core.dispose();
      await service.stop();
      rmSync(storage, { recursive: true, force: true });
    },
  };
}
