// How the browser is started: as the window of an application, and no more of it than its pages need.

import { spawnSync } from 'node:child_process';
import { statfsSync } from 'node:fs';
import type { BrowserOptions } from './browser-process.ts';
import { READS_START_FUNCTIONS } from './start-functions.ts';

/** How many bytes of shared memory the browser needs at the least; containers often have less. */
const SHARED_MEMORY = 512 * 2 ** 20;

type Options = Pick<BrowserOptions, 'appName' | 'profile' | 'origin' | 'headless'>;

export function browserArguments({ appName, profile, origin, headless }: Options): string[] {
  const isRoot = process.getuid?.() === 0;
  const enabled = [READS_START_FUNCTIONS];
  const disabled: string[] = [];
  // Off-screen windows have an address bar, whose list of proposals costs as much as the page itself.
  if (headless) disabled.push('WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'WebUIOmniboxFullPopup');
  if (origin) {
    // It would wait for a page of another site, and there are hardly any.
    disabled.push('SpareRendererForSitePerProcess');
    // Another process less. Elsewhere it has a sandbox of its own, which is worth more.
    if (process.platform === 'linux') enabled.push('NetworkServiceInProcess2');
  }
  return [
    `--user-data-dir=${profile}`,
    '--window-size=1280,800',
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-extensions',
    '--disable-quic',
    '--disable-sync',
    '--hide-crash-restore-bubble',
    `--enable-features=${enabled.join()}`,
    ...(disabled.length > 0 ? [`--disable-features=${disabled.join()}`] : []),
    // A window goes on working when it is minimised or covered: its terminals must read on, or their pods would wait
    // for them in every other window too.
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    '--disable-renderer-backgrounding',
    ...(origin
      ? [
          // A further window finds the application's code read and compiled by the first.
          '--process-per-site',
          `--host-resolver-rules=MAP ${new URL(origin).hostname} ~NOTFOUND`,
        ]
      : []),
    // The profile holds no passwords; without this some systems ask for the key store's password at the start.
    '--password-store=basic',
    '--use-mock-keychain',
    ...(process.platform === 'linux' ? [`--class=${appName}`] : []),
    // Otherwise Edge and Chrome may start another browser in their place, and end.
    ...(process.platform === 'win32' ? ['--edge-skip-compat-layer-relaunch', '--do-not-de-elevate'] : []),
    ...(headless ? ['--headless=new'] : []),
    // Without it the browser warns in every window of the rule above, and for root of the missing sandbox.
    '--test-type',
    ...(isRoot ? ['--no-sandbox'] : []),
    ...(hasLittleSharedMemory() ? ['--disable-dev-shm-usage'] : []),
  ];
}

/**
 * In a locale without UTF-8, or one that isn't installed, the browser can't use files with accented letters in their paths,
 * such as its own profile. It gets another locale, but keeps the user's language.
 */
export function browserEnvironment(): NodeJS.ProcessEnv {
  if (process.platform !== 'linux') return process.env;
  const { stdout, stderr } = spawnSync('locale', ['charmap'], { encoding: 'utf8' });
  if (stdout?.trim() === 'UTF-8' && !stderr) return process.env;
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env;
  return { ...process.env, LC_ALL: 'C.UTF-8', LANGUAGE: LANGUAGE || LC_ALL || LC_MESSAGES || LANG };
}

function hasLittleSharedMemory(): boolean {
  if (process.platform !== 'linux') return false;
  try {
    const { bavail, bsize } = statfsSync('/dev/shm');
    return bavail * bsize < SHARED_MEMORY;
  } catch {
    return true;
  }
}
