// `page typing`: from a key to its letter painted on a page of 2,000 blocks, while a colleague makes ten edits a second
// there: against a bare text area in the same browser, and against the same, colleague included, on a page of 20.

import { setTimeout as delay } from 'node:timers/promises';
import { type Figure, median } from './figure.ts';
import { startPageRig } from './page-rig.ts';
import { startPlainBrowser } from './plain-browser.ts';

const KEYS = 60;
const ROUNDS = 3;
const AGAINST_PLAIN = 1.5;
/** "No slower", as far as two runs of the same are alike. */
const AGAINST_SHORT = 1.1;

type Call = (method: string, params: object) => Promise<unknown>;

export async function measure(): Promise<Figure[]> {
  const rig = await startPageRig();
  const plain = await startPlainBrowser(true);
  try {
    const callPlain: Call = (method, params) =>
      plain.browser.pipe.call(method as 'Input.dispatchKeyEvent', params as never, plain.window.sessionId);
    const onPage = async (pageId: string) => {
      await rig.open(pageId);
      await rig.page.run(`(${watchKeys})('[data-nest-ref]:nth-child(3) [data-block-field]')`);
      await press(rig.page.call);
      return rig.page.run<number[], []>('window.keyTimes');
    };
    const inPlain = async () => {
      await callPlain('Emulation.setFocusEmulationEnabled', { enabled: true });
      await plain.evaluate('document.body.innerHTML = "<textarea></textarea>"');
      await plain.evaluate(`(${watchKeys})('textarea')`);
      await press(callPlain);
      return (await plain.evaluate('window.keyTimes')) as number[];
    };

    const stopWriting = rig.colleagueWrites();
    const [long, short, bare]: number[][] = [[], [], []];
    for (let round = -1; round < ROUNDS; round++) {
      const times = [await onPage(rig.long), await onPage(rig.short), await inPlain()];
      if (round < 0) continue;
      for (const [index, all] of [long, short, bare].entries()) all!.push(...times[index]!);
    }
    await stopWriting();
    const value = median(long!);
    return [
      figure('page typing', value, median(bare!), AGAINST_PLAIN),
      figure('page typing, against a short page', value, median(short!), AGAINST_SHORT),
    ];
  } finally {
    await plain.end();
    await rig.end();
  }
}

/** Real keys, at any moment between two frames. */
async function press(call: Call): Promise<void> {
  const key = { key: 'x', code: 'KeyX', windowsVirtualKeyCode: 88 };
  for (let count = 0; count < KEYS; count++) {
    await delay(40 + Math.random() * 34);
    await call('Input.dispatchKeyEvent', { type: 'keyDown', text: 'x', ...key });
    await call('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
  }
  await delay(100);
}

/**
 * Runs in the page, which gets its source text: it can use nothing outside itself. Puts the caret into a field and
 * notes each key's time in `keyTimes`.
 */
function watchKeys(selector: string): void {
  const field = document.querySelector<HTMLElement>(selector)!;
  const watched = window as unknown as { keyTimes: number[]; stopWatching?: AbortController };
  const times: number[] = [];
  watched.keyTimes = times;
  watched.stopWatching?.abort();
  watched.stopWatching = new AbortController();
  // Registered first, since a field may stop its events.
  const first = { capture: true, signal: watched.stopWatching.signal };
  let pressed = 0;
  const noteKey = ({ timeStamp }: KeyboardEvent) => {
    pressed = timeStamp;
  };
  const noteLetter = () => {
    const from = pressed;
    requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - from)));
  };
  window.addEventListener('keydown', noteKey, first);
  window.addEventListener('input', noteLetter, first);
  // As a click does. Otherwise the keys would count as the rest of the text that was typed on the page before.
  field.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  field.focus();
}

function figure(name: string, value: number, reference: number, allowed: number): Figure {
  const limit = reference * allowed;
  return { name, unit: 'ms', value, limit, ratio: value / reference, ok: value <= limit };
}
