// `agent panel`: a conversation of 10,000 entries is opened in the application, then goes on at 200 events a second.
// It has to stand there 200 ms after the window got it, and no task of the window may take longer than 50 ms.

import { setTimeout as delay } from 'node:timers/promises';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import type { Page } from 'playwright-core';
import { startApplication } from '../e2e/harness/application.ts';
import type { PodSession } from '../tools/local-service/src/pods/pod-session.ts';
import type { RelayClient } from '../tools/local-service/src/pods/relay-client.ts';
import { encodeJsonFrame } from '../tools/local-service/src/pods/relay-frames.ts';
import { organizations, users } from '../tools/local-service/src/records/accounts.ts';
import { runners } from '../tools/local-service/src/records/runners.ts';
import { type Figure, median } from './figure.ts';
import { longestTask } from './window-tasks.ts';

/**
 * Times two things in a running application: how soon a generated conversation is painted, and the
 * longest task while events stream into it. Each round creates a fresh pod and patches its session
 * through speakFor before the window is routed there, so that the window receives longSession in
 * place of the pod's own snapshot. The watcher of timeToLastEntry has to be started before that
 * route change too. The function that speakFor returns then pushes what eventAt builds to the
 * attached clients, and the medians over the rounds become the two figures.
 */
const ENTRIES = 10_000;
const OPEN_MS = 200;
const EVENTS_PER_SECOND = 200;
const SECONDS = 4;
const LONGEST_TASK_MS = 50;
const ROUNDS = 3;

const SENTENCE = 'The tide table is read once a day, so a **late change** shows in `harbor.log` only. ';

/** As an agent leaves it after days of work: half of it tool calls, the rest answers, thoughts and prompts. */
function longSession() {
  // One second per index gives the three separate lists a common order. Some entries share an
  // index and so a time: 1 is both an answer and a tool call.
  const at = (index: number) => 1_700_000_000_000 + index * 1000;
  // ENTRIES has to be a multiple of 10 for whole lengths. The steps 10, 5, 2 and 5 give 1,000
  // prompts, 2,000 answers, 5,000 tool calls and 2,000 thoughts, 10,000 together.
  const every = (step: number, offset: number) =>
    Array.from({ length: ENTRIES / step }, (_, index) => index * step + offset);
  return {
    state: 'processing',
    messages: every(10, 0)
      .map((index) => ({ role: 'user', text: `Prompt ${index}`, timestamp: at(index) }))
      .concat(
        every(5, 1).map((index) => ({
          role: 'assistant',
          text: `${SENTENCE.repeat(3)}\n\n- one\n- two\n\n\`\`\`\n${SENTENCE}\n\`\`\`\nAnswer ${index}`,
          timestamp: at(index),
        })),
      )
      .toSorted((a, b) => a.timestamp - b.timestamp),
    toolCalls: every(2, 1).map((index) => ({
      toolCallId: `call-${index}`,
      toolName: 'Bash',
      status: 'completed',
      argumentsJson: JSON.stringify({ command: `grep -n tide harbor-${index}.log` }),
      success: true,
      resultText: SENTENCE,
      timestamp: at(index),
    })),
    thinkings: every(5, 2).map((index) => ({ text: SENTENCE, timestamp: at(index) })),
  };
}

/** What an agent sends while it works: mostly text, and a tool call in every tenth event. */
function eventAt(index: number): object {
  // A call and its result must carry the same id: events 40 and 50 both give new-2.
  const toolCallId = `new-${Math.floor(index / 20)}`;
  if (index % 20 === 0) {
    return {
      type: 'toolCallUpdate',
      toolCallId,
      toolName: 'Edit',
      status: 'running',
      argumentsJson: '{"a":1}',
    };
  }
  if (index % 20 === 10) {
    return { type: 'toolCallResult', toolCallId, success: true, resultText: SENTENCE, errorMessage: '' };
  }
  // Of 20 events in a row, 1 to 9 and 11 to 13 are thoughts, and 14 to 19 are text of the answer.
  if (index % 20 < 14) return { type: 'thinkingUpdate', text: 'and then ' };
  return { type: 'contentChunk', role: 'assistant', text: index % 7 ? 'a word ' : 'a line\n\n' };
}

/** Gives the pod a long session, and lets its agent go on. */
function speakFor(session: PodSession): (event: object) => void {
  const clients = new Set<RelayClient>();
  // Encoded once and ahead of time, so that this work does not fall into the measured opening.
  const snapshot = encodeJsonFrame(MsgType.AcpSnapshot, longSession());
  const attach = session.attach.bind(session);
  session.attach = (client) => {
    clients.add(client);
    const send = client.send.bind(client);
    // Replaced before the original attach runs, so that a snapshot sent while attaching is
    // exchanged already. The first element of a frame tells its type, and frames of other types
    // pass unchanged.
    client.send = (frame, caughtUp) => send(frame[0] === MsgType.AcpSnapshot ? snapshot : frame, caughtUp);
    attach(client);
  };
  return (event) => {
    for (const client of clients) client.send(encodeJsonFrame(MsgType.AcpEvent, event));
  };
}

/** Milliseconds from the session's arrival in the window until its last entry was painted. */
const timeToLastEntry = (page: Page) =>
  page.evaluate(
    (text) =>
      new Promise<number>((resolve) => {
        let arrived = 0;
        window.desktopApi!.onRelayAcp!(({ json }) => {
          // Only the first payload with the text sets the start; later ones leave it alone.
          if (!arrived && json.includes(text)) arrived = performance.now();
        });
        const look = () => {
          // Looks once per frame. When the text is found, one more frame and a task behind it pass
          // before the clock is read, so that the text has been painted.
          if (!document.querySelector('[aria-label^="Conversation"]')?.textContent?.includes(text)) {
            requestAnimationFrame(look);
          } else requestAnimationFrame(() => setTimeout(() => resolve(performance.now() - arrived)));
        };
        look();
      }),
    `Answer ${ENTRIES - 4}`,
  );

export async function measure(): Promise<Figure[]> {
  const application = await startApplication();
  try {
    const page = await application.window();
    await application.signIn(page);
    const { store, pods } = application.service.backend;
    const org = organizations(store).all()[0]!;
    const opened: number[] = [];
    const longest: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const { podKey } = pods.create({
        orgId: org.id,
        createdById: users(store).all()[0]!.id,
        runnerId: runners(store).all()[0]!.id,
        cols: 100,
        rows: 30,
        interactionMode: 'acp',
      });
      // The session may not exist yet when create returns, and speakFor needs it.
      while (!pods.session(podKey)) await delay(20);
      const speak = speakFor(pods.session(podKey)!);
      const painted = timeToLastEntry(page);
      // Changing the hash keeps the document, so the watcher started above goes on running in it.
      await page.evaluate((route) => {
        location.hash = route;
      }, `#/${org.slug}/workspace?pod=${podKey}`);
      opened.push(await painted);

      // Work left over from the opening should not count as a task of the streaming.
      await delay(500);
      const task = await longestTask(page, async () => {
        const start = Date.now();
        for (let event = 0; event < SECONDS * EVENTS_PER_SECOND; event++) {
          speak(eventAt(event));
          // Waits for a moment counted from the start, so that delays don't add up: event 0 ends
          // at 5 ms, event 799 at 4,000 ms. When late, the wait is 0 and the loop catches up.
          await delay(Math.max(0, start + ((event + 1) * 1000) / EVENTS_PER_SECOND - Date.now()));
        }
      });
      longest.push(task);
      // The next round looks for the same text, so this conversation has to be gone from the page
      // by then.
      await page.getByRole('button', { name: 'Close', exact: true }).first().dispatchEvent('click');
    }
    const open = median(opened);
    const task = median(longest);
    return [
      {
        name: 'agent panel opens',
        unit: 'ms',
        value: open,
        limit: OPEN_MS,
        ratio: open / OPEN_MS,
        ok: open <= OPEN_MS,
      },
      {
        name: 'agent panel task',
        unit: 'ms',
        value: task,
        limit: LONGEST_TASK_MS,
        ratio: task / LONGEST_TASK_MS,
        ok: task <= LONGEST_TASK_MS,
      },
    ];
  } finally {
    await application.end();
  }
}
