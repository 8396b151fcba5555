// `mesh`: the canvas with 200 pods on 20 runners. While ten pods a second change, the user pans and zooms, and no task
// of the window may take longer than 50 ms. Without input and events the window must do no work.

import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import type { Backend } from '../tools/local-service/src/backend.ts';
import { type PodRecord, pods } from '../tools/local-service/src/records/pods.ts';
import { runners } from '../tools/local-service/src/records/runners.ts';
import type { Figure } from './figure.ts';
import { longestTask, tasksDuring } from './window-tasks.ts';

const RUNNERS = 20;
const PODS = 200;
const CHANGES_PER_SECOND = 10;
const ROUNDS = 2;
const TASK_MS = 50;
const REST_SECONDS = 3;
/** Of a second: timers of the whole window that look at a clock. */
const REST_MS = 5;

export async function measure(): Promise<Figure[]> {
  const application = await startApplication({ host: 'bundle' });
  try {
    const { backend } = application.service;
    const shown = fill(backend);
    const page = await application.window();
    await page.setViewportSize({ width: 1600, height: 900 });
    await application.signIn(page);
    await page.getByRole('link', { name: 'Mesh' }).click();
    await page
      .locator('.react-flow__node-pod')
      .nth(PODS - 1)
      .waitFor();
    await delay(2000);

    const tasks: number[] = [];
    const rests: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const task = await longestTask(page, async () => {
        const ending = new AbortController();
        const changes = keepChanging(backend, shown, ending.signal);
        await panAndZoom(page);
        ending.abort();
        await changes;
      });
      tasks.push(task);
      // What the last changes started comes to its end first.
      await delay(3000);
      const busy = await tasksDuring(page, () => delay(REST_SECONDS * 1000));
      rests.push(busy.reduce((sum, each) => sum + each, 0) / REST_SECONDS);
    }
    // Other load on the machine only ever adds time.
    const figure = (name: string, unit: string, values: number[], limit: number): Figure => {
      const value = Math.min(...values);
      return { name, unit, value, limit, ratio: value / limit, ok: value <= limit };
    };
    return [
      figure('mesh (longest task)', 'ms', tasks, TASK_MS),
      figure('mesh (at rest)', 'ms/s', rests, REST_MS),
    ];
  } finally {
    await application.end();
  }
}

/** Records of pods without a program. */
function fill({ store }: Backend): PodRecord[] {
  const example = pods(store).find(({ status }) => status === 'running')!;
  const machine = runners(store).get(example.runnerId)!;
  for (const { id } of pods(store).all()) pods(store).remove(id);
  const machines = Array.from({ length: RUNNERS }, (_, number) =>
    runners(store).add({ ...machine, nodeId: `bench-${number}` }),
  );
  return Array.from({ length: PODS }, (_, number) =>
    pods(store).add({
      ...example,
      podKey: `bench${String(number).padStart(15, '0')}`,
      alias: `Pod ${number}`,
      runnerId: machines[number % RUNNERS]!.id,
    }),
  );
}

const AGENT_STATUSES = ['executing', 'waiting', 'idle'];

async function keepChanging(
  { store, events }: Backend,
  shown: readonly PodRecord[],
  ending: AbortSignal,
): Promise<void> {
  for (let change = 0; !ending.aborted; change++) {
    const { id, orgId, podKey } = shown[(change * 37) % shown.length]!;
    const agentStatus = AGENT_STATUSES[change % AGENT_STATUSES.length]!;
    pods(store).change(id, { agentStatus });
    events.publish(orgId, 'pod:agent_status_changed', { podKey, agentStatus });
    // Now and then a pod begins or ends, and the whole topology is asked for.
    if (change % 10 === 0) events.publish(orgId, 'pod:created', { podKey });
    await delay(1000 / CHANGES_PER_SECOND);
  }
}

async function panAndZoom(page: Page): Promise<void> {
  const canvas = (await page.locator('.react-flow__pane').boundingBox())!;
  const [x, y] = [canvas.x + 20, canvas.y + 20];
  for (const way of [1, -1]) {
    await page.mouse.move(x + 400, y + 5);
    for (let turn = 0; turn < 15; turn++) {
      await page.mouse.wheel(0, -60 * way);
      await delay(16);
    }
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.move(x + 500, y + 300, { steps: 60 });
    await page.mouse.move(x, y, { steps: 60 });
    await page.mouse.up();
  }
}
