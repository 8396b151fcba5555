// How far an update of the application has come.

export interface UpdaterSnapshot {
  state: 'idle' | 'checking' | 'downloading' | 'ready' | 'error';
  /** Download progress, a whole number from 0 to 100. */
  percent: number;
  /** The version being downloaded or downloaded. */
  availableVersion: string | null;
  /** The message of the last failure. */
  error: string | null;
}

export const INITIAL_UPDATER_SNAPSHOT: Readonly<UpdaterSnapshot> = {
  state: 'idle',
  percent: 0,
  availableVersion: null,
  error: null,
};
