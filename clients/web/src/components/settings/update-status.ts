// What the settings say about the state of the application's update, as keys of `settings`.
import type { UpdaterSnapshot } from '@corvantile/host-contract/updater-snapshot.ts';

export const STATUS_KEY: Readonly<Record<UpdaterSnapshot['state'], string>> = {
  idle: 'updater.upToDate',
  checking: 'updater.checking',
  downloading: 'updater.downloading',
  ready: 'updater.ready',
  error: 'updater.error',
};
