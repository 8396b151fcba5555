// The installed browser without our code, for comparison with our own figures.

import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BlankWindow, BrowserProcess } from '@corvantile/shell/browser-process.ts';

export interface PlainBrowser {
  readonly browser: BrowserProcess;
  readonly window: BlankWindow;
  evaluate(expression: string): Promise<unknown>;
  end(): Promise<void>;
}

/**
 * With keptProfile the browser works in that folder and end leaves it there. Otherwise it gets an
 * empty one in the system's temporary folder, which end removes.
 */
export async function startPlainBrowser(headless: boolean, keptProfile?: string): Promise<PlainBrowser> {
  const profile = keptProfile ?? (await mkdtemp(join(tmpdir(), 'bench-browser-')));
  const browser = new BrowserProcess(
    { appName: 'Bench', profile, headless, developerPort: undefined, log: () => {} },
    () => {},
  );
  const window = await browser.takeWindow({ width: 1280, height: 800 });
  return {
    browser,
    window,
    evaluate: async (expression) => {
      // Waits for a promise that the expression gives, and brings its value back as a copy instead
      // of a handle.
      const params = { expression, awaitPromise: true, returnByValue: true };
      const call = () => browser.pipe.call('Runtime.evaluate', params, window.sessionId);
      // The window may still have been loading its page.
      return (await call().catch(call)).result.value;
    },
    end: async () => {
      // The browser may write to its profile until it has ended, so the folder goes last.
      await browser.end();
      if (!keptProfile) await rm(profile, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
    },
  };
}
