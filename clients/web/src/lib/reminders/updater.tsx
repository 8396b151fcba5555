// Mirrors the host's updater in this window: its state and its two actions.
import {
  INITIAL_UPDATER_SNAPSHOT,
  type UpdaterSnapshot,
} from '@corvantile/host-contract/updater-snapshot.ts';
import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { onPrimaryWindowChanged } from '@/lib/window/windowing.ts';

export interface Updater extends UpdaterSnapshot {
  /** The version of the running application, undefined until the host has replied. */
  currentVersion: string | undefined;
  check: () => void;
  quitAndInstall: () => void;
}

function ask(channel: string): void {
  // A failure shows in the updater's own state; the host logs it.
  window.desktopApi?.invoke(channel).catch((error: unknown) => console.warn(`"${channel}" failed:`, error));
}

const actions = {
  check: () => ask('updater:check'),
  quitAndInstall: () => ask('updater:quitAndInstall'),
};

const UpdaterContext = createContext<Updater>({
  ...INITIAL_UPDATER_SNAPSHOT,
  currentVersion: undefined,
  ...actions,
});

export function useUpdater(): Updater {
  return useContext(UpdaterContext);
}

export function UpdaterProvider({ children }: { children?: ReactNode }) {
  const [snapshot, setSnapshot] = useState<UpdaterSnapshot>(INITIAL_UPDATER_SNAPSHOT);
  const [currentVersion, setCurrentVersion] = useState<string>();

  useEffect(() => {
    const { desktopApi } = window;
    if (!desktopApi) return;
    // A pushed state is newer than the reply to an earlier request.
    let pushes = 0;
    const end = desktopApi.onUpdaterSnapshot((pushed) => {
      pushes++;
      setSnapshot(pushed);
    });
    const read = () => {
      const before = pushes;
      desktopApi.invoke('updater:getState').then(
        (reply) => pushes === before && setSnapshot(reply as UpdaterSnapshot),
        (error: unknown) => console.warn('Reading the updater state failed:', error),
      );
    };
    read();
    // The host pushes only to the primary window: a window that becomes the primary one has to ask.
    const endFollowing = onPrimaryWindowChanged(read);
    desktopApi.invoke('updater:getVersion').then(
      (version) => typeof version === 'string' && setCurrentVersion(version),
      (error: unknown) => console.warn('Reading the version failed:', error),
    );
    return () => {
      pushes++;
      end();
      endFollowing();
    };
  }, []);

  const updater = useMemo(() => ({ ...snapshot, currentVersion, ...actions }), [snapshot, currentVersion]);
  return <UpdaterContext value={updater}>{children}</UpdaterContext>;
}
