// `terminal key`: from a key's press to its echo on the screen, against a page that talks to the same kind of shell over
// one WebSocket; alone, and while 19 other pods of the window flood.

import { echoTimes } from './echo-times.ts';
import { type Figure, median } from './figure.ts';
import { startTerminalRig } from './terminal-rig.ts';

/** In one line. Twenty panes leave each terminal room for some seventy characters, and a full line shows no echo. */
const KEYS = 50;
const ROUNDS = 4;
/** Typed before the measured keys, since users type into an application that has been open for a while. */
const FIRST_ROUNDS = 1;
const AT_MOST = 1.3;
const OTHERS = 19;

export async function measure(): Promise<Figure[]> {
  const rig = await startTerminalRig();
  try {
    const [mine, inPlain, ...others] = rig.newPods(OTHERS + 2) as [string, string, ...string[]];
    await rig.openPods([mine, ...others]);
    await rig.openPlain(inPlain);

    const compare = async (situation: string): Promise<Figure[]> => {
      const ours: number[] = [];
      const plain: number[] = [];
      for (let round = -FIRST_ROUNDS; round < ROUNDS; round++) {
        const times = await rig.application.run(echoTimes, KEYS);
        const plainTimes = (await rig.inPlain(`(${echoTimes})(${KEYS})`)) as number[];
        if (round >= 0) {
          ours.push(...times);
          plain.push(...plainTimes);
        }
        // An empty line for the next round.
        for (const podKey of [mine, inPlain]) rig.type(podKey, '\x15');
      }
      return [
        figure(`terminal key${situation}, median`, median(ours), median(plain)),
        figure(`terminal key${situation}, 99 of 100`, slowest(ours), slowest(plain)),
      ];
    };
    const alone = await compare('');
    for (const podKey of others) rig.type(podKey, 'yes "a line of output that never ends"');
    return [...alone, ...(await compare(' among floods'))];
  } finally {
    await rig.end();
  }
}

/** What 99 of 100 keys take at most. */
function slowest(times: readonly number[]): number {
  const sorted = times.toSorted((a, b) => a - b);
  return sorted[Math.ceil(sorted.length * 0.99) - 1] ?? Number.NaN;
}

function figure(name: string, value: number, reference: number): Figure {
  const limit = reference * AT_MOST;
  return { name, unit: 'ms', value, limit, ratio: value / reference, ok: value <= limit };
}
