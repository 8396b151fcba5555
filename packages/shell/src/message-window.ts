// A message that the user must see before the application goes on, in a small window of the browser.

import type { BrowserProcess } from './browser-process.ts';

const SIZE = { width: 520, height: 300 };

/** Settles when the message is closed. With `keepWindow` the next window of the application takes its place. */
export async function showMessageWindow(
  browser: BrowserProcess,
  title: string,
  message: string,
  keepWindow: boolean,
): Promise<void> {
  const { pipe } = browser;
  const window = await browser.takeWindow(SIZE);
  const { targetId, sessionId } = window;
  // A page held at its start for the debugger runs no script until this call, so it has to come
  // before anything is evaluated.
  await pipe.call('Runtime.runIfWaitingForDebugger', {}, sessionId);
  await browser.clearWindow(window);
  // `bounds` is read before the window shrinks, since it holds the size that `keepWindow` gives
  // back at the end.
  const { windowId, bounds } = await pipe.call('Browser.getWindowForTarget', { targetId });
  await pipe.call('Browser.setWindowBounds', { windowId, bounds: SIZE });
  // Settles once the async function in the script has ended, so `answered` exists when the next
  // call asks for it.
  await pipe.call('Runtime.evaluate', { expression: drawing(title, message), awaitPromise: true }, sessionId);
  try {
    // Pending until OK or Escape. Only a failure here counts as closing the window; the calls
    // above lie outside the `try` and reject to the caller.
    await pipe.call('Runtime.evaluate', { expression: 'answered', awaitPromise: true }, sessionId);
  } catch {
    // The user has closed the window itself.
    return;
  }
  if (keepWindow) {
    const { width, height } = bounds;
    // Without `left` and `top` the window regains its size but stays where the user moved it.
    await pipe.call('Browser.setWindowBounds', { windowId, bounds: { width, height } });
    await browser.returnWindow(window);
  } else await pipe.call('Target.closeTarget', { targetId });
}

/**
 * Both texts enter the script through `JSON.stringify`, so quotes and line breaks can't end the
 * literal, and the page sets them as `textContent`, so `<b>` shows as three characters.
 */
function drawing(title: string, message: string): string {
  const style = `
    :root { color-scheme: light dark; font: 13px/1.5 system-ui, sans-serif; }
    body { display: flex; flex-direction: column; box-sizing: border-box; height: 100vh; margin: 0; padding: 20px; }
    h1 { margin: 0 0 8px; font-size: 15px; }
    p { flex: 1; margin: 0; overflow: auto; white-space: pre-wrap; overflow-wrap: anywhere; user-select: text; }
    button { align-self: end; min-width: 80px; height: 30px; margin-top: 12px; font: inherit; }`;
  return `(async () => {
    // The window may show before its page is there to be drawn on.
    if (document.readyState === 'loading') {
      await new Promise((resolve) => addEventListener('DOMContentLoaded', resolve));
    }
    document.title = ${JSON.stringify(title)};
    document.head.appendChild(document.createElement('style')).textContent = ${JSON.stringify(style)};
    const add = (name, text) => {
      const element = document.body.appendChild(document.createElement(name));
      element.textContent = text;
      return element;
    };
    add('h1', ${JSON.stringify(title)});
    add('p', ${JSON.stringify(message)});
    const button = add('button', 'OK');
    button.focus();
    globalThis.answered = new Promise((resolve) => button.addEventListener('click', () => resolve()));
    addEventListener('keydown', (event) => event.key === 'Escape' && button.click());
  })()`;
}
