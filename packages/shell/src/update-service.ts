// Keeps a packaged application up to date from a release feed.

import type { EndSubscription } from './page-channels.ts';

export type UpdateEvent =
  | { readonly type: 'checking' }
  | { readonly type: 'available'; readonly version: string }
  | { readonly type: 'not-available' }
  /** From 0 to 100, not rounded. */
  | { readonly type: 'progress'; readonly percent: number }
  | { readonly type: 'downloaded'; readonly version: string }
  | { readonly type: 'error'; readonly message: string };

/** Downloads by itself what a check finds, never a pre-release version, and installs it when the application quits. */
export interface UpdateService {
  onEvent(listener: (event: UpdateEvent) => void): EndSubscription;
  /** Settles when the check and the download that followed are over. Rejects with the error of the `error` event. */
  check(): Promise<void>;
  /** Quits the application, installs the downloaded update and starts the new version. */
  quitAndInstall(): void;
}

/** Settings of the build. Without them there are no updates. */
export interface UpdateSettings {
  /** Address of the signed notice of the newest release. */
  readonly feedUrl: string;
  /** The key that signed it: Ed25519, PEM. */
  readonly publicKey: string;
}
