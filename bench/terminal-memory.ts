// `terminal memory`: what twenty full terminals hold on to, against twenty bare emulators with the same lines; and
// whether that stays the same however much output went through them.

import type { Figure } from './figure.ts';
import { startTerminalRig, type TerminalRig } from './terminal-rig.ts';

const TERMINALS = 20;
const LINES = 10_000;
const AT_MOST = 1.2;
/** Four times what a terminal keeps. */
const LATER_LINES = 40_000;
const GROWTH_AT_MOST = 1.05;
const TEXT = 'compiled one more file of a long build';

export async function measure(): Promise<Figure[]> {
  const rig = await startTerminalRig();
  try {
    const podKeys = rig.newPods(TERMINALS);
    await rig.openPods(podKeys);
    await rig.openPlain(podKeys[0]!);
    await rig.inPlain('terminalPage.fill([], "")');
    const empty = await rig.memory();

    await print(rig, podKeys, LINES);
    const sizes = await rig.application.run(() =>
      [...document.querySelectorAll('.xterm')].map((terminal) => {
        const { width, height } = terminal.parentElement!.getBoundingClientRect();
        return [width, height];
      }),
    );
    const text = Array.from({ length: LINES }, (_, line) => `${line + 1} ${TEXT}\r\n`).join('');
    await rig.inPlain(`terminalPage.fill(${JSON.stringify(sizes)}, ${JSON.stringify(text)})`);
    const full = await rig.memory();

    await print(rig, podKeys, LATER_LINES);
    const later = await rig.memory();
    return [
      figure('terminal memory', full.application - empty.application, full.plain - empty.plain, AT_MOST),
      figure(
        'terminal memory, later',
        later.application - empty.application,
        full.application - empty.application,
        GROWTH_AT_MOST,
      ),
    ];
  } finally {
    await rig.end();
  }
}

/** Prints so many lines in every pod, and waits until each terminal shows the last one. */
async function print(rig: TerminalRig, podKeys: readonly string[], lines: number): Promise<void> {
  for (const podKey of podKeys)
    rig.type(podKey, `clear; seq -f "%.0f ${TEXT}" ${lines}; echo "all $((${lines}))"`);
  await rig.application.until(
    (count, last) =>
      [...document.querySelectorAll('.xterm-rows')].filter((rows) => rows.textContent?.includes(last))
        .length === count,
    podKeys.length,
    `all ${lines}`,
  );
}

function figure(name: string, bytes: number, reference: number, atMost: number): Figure {
  const value = bytes / 2 ** 20;
  const limit = (reference / 2 ** 20) * atMost;
  return { name, unit: 'MB', value, limit, ratio: bytes / reference, ok: value <= limit };
}
