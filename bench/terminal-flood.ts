// `terminal flood`: 50 MB of mixed output from a shell through relay, core, host and window to the screen, against a
// page that gets the same bytes over one WebSocket, against the same emulator fed from the page's own memory, and against
// a terminal of the system where one is installed.

import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { type Figure, median } from './figure.ts';
import { startNativeTerminal } from './native-terminal.ts';
import { mixedOutput } from './terminal-output.ts';
import { startTerminalRig } from './terminal-rig.ts';

const MEGABYTE = 2 ** 20;
const SAMPLE_BYTES = 10 * MEGABYTE;
const TIMES = 5;
const ROUNDS = 3;
const AGAINST_DIRECT = 0.7;

export async function measure(): Promise<Figure[]> {
  const rig = await startTerminalRig();
  const native = await startNativeTerminal();
  try {
    const sample = join(rig.servedFolder, 'sample');
    const script = join(rig.folder, 'flood');
    const times = join(rig.folder, 'times');
    writeFileSync(sample, mixedOutput(SAMPLE_BYTES));
    // The terminal answers the last question when it has read everything before it.
    writeFileSync(
      script,
      `begun=$EPOCHREALTIME
for i in {1..${TIMES}}; do cat ${sample}; done
printf '\\e[6n'; IFS= read -rsd R
echo "$begun $EPOCHREALTIME" > ${times}.new; mv ${times}.new ${times}\n`,
    );
    const [inApplication, inPlain] = rig.newPods(2) as [string, string];
    await rig.openPods([inApplication]);
    await rig.openPlain(inPlain);

    const speedOf = (seconds: number) => (readFileSync(sample).length * TIMES) / MEGABYTE / seconds;
    /** Megabytes a second, measured by the shell that writes them. */
    const flood = async (runScript: () => unknown): Promise<number> => {
      rmSync(times, { force: true });
      await runScript();
      while (!existsSync(times)) await delay(20);
      const [begun = 0, ended = 0] = readFileSync(times, 'utf8').split(' ').map(Number);
      return speedOf(ended - begun);
    };

    const inPod = (podKey: string) => flood(() => rig.type(podKey, `. ${script}`));
    const speeds = {
      application: [] as number[],
      webSocket: [] as number[],
      direct: [] as number[],
      native: [] as number[],
    };
    // Alternately, so that other load on the machine affects them alike.
    for (let round = 0; round < ROUNDS; round++) {
      speeds.application.push(await inPod(inApplication));
      speeds.webSocket.push(await inPod(inPlain));
      speeds.direct.push(speedOf(Number(await rig.inPlain(`terminalPage.feed('/sample', ${TIMES})`)) / 1000));
      if (native) speeds.native.push(await flood(() => native.run(script)));
    }
    const application = median(speeds.application);
    const against = (name: string, reference: number, share: number): Figure => ({
      name,
      unit: 'MB/s',
      value: application,
      limit: reference * share,
      ratio: application / reference,
      ok: application >= reference * share,
    });
    return [
      against('terminal flood, WebSocket', median(speeds.webSocket), 1),
      against('terminal flood, fed directly', median(speeds.direct), AGAINST_DIRECT),
      ...(native ? [against(`terminal flood, ${native.name}`, median(speeds.native), 1)] : []),
    ];
  } finally {
    native?.end();
    await rig.end();
  }
}
