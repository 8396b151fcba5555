// `usage`: the token usage of 90 days, 20 agents and 200 members. How long it takes from the service's answer until the
// figures, both charts and all rows are painted.

import { startApplication } from '../e2e/harness/application.ts';
import type { Backend } from '../tools/local-service/src/backend.ts';
import { organizations, users } from '../tools/local-service/src/records/accounts.ts';
import { tokenUsage } from '../tools/local-service/src/records/token-usage.ts';
import type { Figure } from './figure.ts';
import { connectQuietly } from './quiet-page.ts';

const DAYS = 90;
const AGENTS = 20;
const MEMBERS = 200;
const ROUNDS = 8;
/**
 * The limit in milliseconds. A figure of exactly 150 still passes, because `ok` compares with
 * `<=`.
 */
const DRAWN_MS = 150;

export async function measure(): Promise<Figure[]> {
  const application = await startApplication({ host: 'bundle' });
  try {
    // The records are replaced before the window is made, so the page can't load the demonstration
    // data first.
    fill(application.service.backend);
    const page = await application.window();
    await page.setViewportSize({ width: 1600, height: 900 });
    await application.signIn(page);
    const address = '#/harbor-labs/settings?scope=organization&tab=usage&timeRange=90d';
    await page.evaluate((hash) => {
      window.location.hash = hash;
    }, address);
    // Waiting here keeps the first load out of the figures and gives the first round a drawn tab
    // to leave.
    await page.getByRole('table', { name: 'Usage by User' }).waitFor();

    // No developer tools follow the window while it is measured.
    const quiet = await connectQuietly(application.developerAddress, 'https://desktop.');
    await application.disconnectTools();
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      times.push(await quiet.run(timeOfDrawing, address, AGENTS, MEMBERS));
    }
    quiet.end();
    // Other load on the machine only ever adds time.
    const value = Math.min(...times);
    // With a best round of 120 ms, the ratio is 120 / 150 = 0.8 and the figure is ok.
    return [
      { name: 'usage', unit: 'ms', value, limit: DRAWN_MS, ratio: value / DRAWN_MS, ok: value <= DRAWN_MS },
    ];
  } finally {
    await application.end();
  }
}

/** Every member uses one agent every day, in place of what the demonstration data has. */
function fill({ store }: Backend): void {
  const org = organizations(store).find(({ slug }) => slug === 'harbor-labs')!;
  const someone = users(store).find(() => true)!;
  // Usage by other users could add rows to the table, and `isDrawn` waits for exactly as many rows
  // as there are members.
  tokenUsage(store).removeWhere(() => true);
  for (let member = 0; member < MEMBERS; member++) {
    const username = `member-${member}`;
    const { id } = users(store).add({ ...someone, username, email: `${username}@harbor.example` });
    for (let age = 0; age < DAYS; age++) {
      // Between 1000 and 5999 and free of chance, so the amounts are the same in every run. Member
      // 3 at age 2 gets 1000 + (111 + 202) % 5000 = 1313 output tokens and four times that, 5252,
      // as input.
      const amount = BigInt(1000 + ((member * 37 + age * 101) % 5000));
      tokenUsage(store).add({
        orgId: org.id,
        day: new Date(Date.now() - age * 86_400_000).toISOString().slice(0, 10),
        agentSlug: `agent-${member % AGENTS}`,
        model: `model-${member % 7}`,
        userId: id,
        inputTokens: amount * 4n,
        outputTokens: amount,
        cacheCreationTokens: amount * 2n,
        cacheReadTokens: amount * 31n,
      });
    }
  }
}

/** Runs in the page: leaves the tab and opens it again. */
async function timeOfDrawing(address: string, agents: number, members: number): Promise<number> {
  const api = window.desktopApi!;
  const invoke = api.invoke;
  const answered = new Promise<number>((resolve) => {
    // Takes the time before the page itself gets the answer, so the page's handling of it is
    // counted too. A second answer in the same round changes nothing, as a promise resolves once.
    api.invoke = async (channel, ...args) => {
      const answer = await invoke.call(api, channel, ...args);
      if (args[1] === 'GetDashboard') resolve(performance.now());
      return answer;
    };
  });
  // Setting the hash that is already there would not navigate, so the page must go to another tab
  // first.
  window.location.hash = address.replace('tab=usage', 'tab=billing');
  await new Promise((resolve) => setTimeout(resolve, 700));
  window.location.hash = address;
  const start = await answered;
  // Without this, the next round would wrap this round's wrapper instead of the real function.
  api.invoke = invoke;
  const count = (selector: string) => document.querySelectorAll(selector).length;
  const isDrawn = () =>
    count('[aria-label="Usage by User"] tbody tr') === members &&
    count('[role=img] .recharts-area-area') === 4 &&
    count('[role=img] .recharts-bar-rectangle') === 4 * agents;
  // A timer that is set in a frame callback runs after that callback's frame work, so the elements
  // are counted after the frame and not before it. At least one frame is awaited, even if
  // everything is there already.
  do await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
  while (!isDrawn());
  return performance.now() - start;
}
