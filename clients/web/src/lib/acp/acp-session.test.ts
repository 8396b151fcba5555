// @vitest-environment jsdom

import { getRelayManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { MsgType } from '@corvantile/schema/relay-message-types.ts';
import { renderHook } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { dispatchAcpRelayEvent } from './acp-relay-events.ts';
import { useAcpSessionStore } from './acp-session-store.ts';
import { keepConversation } from './kept-conversations.ts';
import { useQuenbyConsoleStore } from './quenby-console-store.ts';
import { useAcpRelay } from './use-acp-relay.ts';

/**
 * The "!" only quiets the type checker. Before the pod's first event this is undefined, which the
 * console test relies on.
 */
const session = () => useAcpSessionStore.getState().cache.get('p')!;
/**
 * Goes in where relay messages do, so a malformed payload is logged and does not throw into the
 * test.
 */
const event = (payload: unknown) => dispatchAcpRelayEvent('p', MsgType.AcpEvent, payload);
const snapshot = (payload: unknown) => dispatchAcpRelayEvent('p', MsgType.AcpSnapshot, payload);

beforeEach(async () => {
  await openScriptedWindow();
  // With true the state is replaced and not merged, so no session of an earlier test remains. The
  // subscription counter and the panel counts are module variables and are not reset here.
  useAcpSessionStore.setState(useAcpSessionStore.getInitialState(), true);
});

it('shows a snapshot, and then what the agent goes on with', () => {
  snapshot({
    state: 'processing',
    messages: [{ text: 'fix it', role: 'user' }],
    toolCalls: [
      {
        toolCallId: 't',
        toolName: 'Read',
        status: 'completed',
        argumentsJson: '{"path": "a"}',
        success: false,
      },
    ],
    configuration: { permissionMode: 'default', supportedPermissionModes: ['default', 'plan'] },
  });
  // The last message is the user's, so this piece begins a new one; the next piece has the same
  // role and continues it to "On it".
  event({ type: 'contentChunk', text: 'On ', role: 'assistant' });
  event({ type: 'contentChunk', text: 'it', role: 'assistant' });
  event({ type: 'toolCallUpdate', toolCallId: 'u', toolName: 'Edit', status: 'running', argumentsJson: '' });
  // The call was announced as running; the result alone must turn it into a completed one.
  event({ type: 'toolCallResult', toolCallId: 'u', success: true, resultText: 'ok' });
  event({ type: 'planUpdate', steps: [{ title: 'Edit', status: 'completed' }] });
  event({
    type: 'permissionRequest',
    requestId: 'r',
    toolName: 'Shell',
    argumentsJson: '{"command":"ls"}',
    description: 'List',
  });
  // Names no supported modes, so the two from the snapshot must still be there at the end.
  event({ type: 'configChanged', permissionMode: 'plan', model: 'large' });
  // Also completes the last message, which is why "On it" is expected with complete: true.
  event({ type: 'sessionState', state: 'idle' });
  // Timestamps are left out, as toMatchObject ignores fields that aren't named. The arguments of
  // Read come back without the space after the colon, because they are parsed and written anew.
  expect(session()).toMatchObject({
    state: 'idle',
    messages: [
      { text: 'fix it', role: 'user' },
      { text: 'On it', complete: true },
    ],
    toolCalls: [
      { toolName: 'Read', argumentsJson: '{"path":"a"}', status: 'completed', success: false },
      { toolName: 'Edit', argumentsJson: '', status: 'completed', success: true, resultText: 'ok' },
    ],
    plan: [{ title: 'Edit', status: 'completed' }],
    pendingPermissions: [{ requestId: 'r', argumentsJson: '{"command":"ls"}', description: 'List' }],
    configuration: { permissionMode: 'plan', model: 'large', supportedPermissionModes: ['default', 'plan'] },
  });
});

it('logs what it cannot take in, and takes the next event', () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  const warnings = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Each one fails at another place: null is no object, the text is no string, and the cut-off
  // arguments break JSON.parse in toolCallToCore.
  for (const garbage of [
    null,
    { type: 'contentChunk', text: { not: 'a text' }, role: 'assistant' },
    { type: 'toolCallUpdate', toolCallId: 't', toolName: 'Edit', status: 'running', argumentsJson: '{"a' },
  ]) {
    event(garbage);
  }
  // One error for each of the three, and none of them escaped from the dispatch.
  expect(errors).toHaveBeenCalledTimes(3);
  event({ type: 'surprise' });
  // Must leave no trace, neither in the session's logs nor on the console.
  event({ type: 'log', level: 'info', message: 'chatter' });
  event({ type: 'log', level: 'warn', message: 'low on disk' });
  event({ type: 'configChangeFailed', field: 'mode', value: 'x', message: 'denied' });
  expect(session().logs.map(({ level, message }) => `${level} ${message}`)).toEqual([
    'warn low on disk',
    'warn Config change failed (mode=x): denied',
  ]);
  // Two calls only: the failed configuration change is written into the session's log but not to
  // the console.
  expect(warnings.mock.calls).toEqual([
    ['[ACP] Unknown event type:', 'surprise'],
    ['[ACP:p] warn: low on disk'],
  ]);
});

it('keeps the parts that an event did not touch, and the sessions of other pods', () => {
  snapshot({ toolCalls: [{ toolCallId: 't', toolName: 'Read' }], messages: [{ text: 'a', role: 'user' }] });
  const before = session();
  dispatchAcpRelayEvent('other', MsgType.AcpEvent, { type: 'thinkingUpdate', text: 'hm' });
  // The write for the other pod built a new map but had to carry this session over as the same
  // object.
  expect(session()).toBe(before);
  event({ type: 'thinkingUpdate', text: 'hm' });
  // The session itself is a new object now. Its tool calls are the same list, because onceEach
  // returns the converted form it made for the unchanged list; panels that pick only this part
  // don't render again.
  expect(session().toolCalls).toBe(before.toolCalls);
});

it('hands the console its events, and only those', () => {
  event({ type: 'quenby.snapshot', bg_tasks: [], mode: 'plan' });
  event({ type: 'quenby.model', model: 'small' });
  expect(useQuenbyConsoleStore.getState().cache.get('p')).toMatchObject({ mode: 'plan', model: 'small' });
  // Neither console event may have begun an agent session for the pod.
  expect(session()).toBeUndefined();
  // Has the console's type but comes as a snapshot message, so the agent's session takes it.
  snapshot({ type: 'quenby.snapshot', state: 'stopped' });
  expect(session().state).toBe('stopped');
});

it('cancels subscriptions of closed panels, each by a name of its own', () => {
  const subscribe = vi.spyOn(getRelayManager(), 'subscribe').mockResolvedValue();
  const unsubscribe = vi.spyOn(getRelayManager(), 'unsubscribe').mockResolvedValue();
  // Begins inactive, which must not use up a number: the first subscription ends in 1.
  const { rerender, unmount } = renderHook(({ active }) => useAcpRelay('p', 'pane', active), {
    initialProps: { active: false },
  });
  rerender({ active: true });
  rerender({ active: false });
  rerender({ active: true });
  unmount();
  const ended = unsubscribe.mock.calls.map(([, id]) => id);
  // The numbers count on from a variable of the module, so these names hold only while no earlier
  // test in this file renders the hook with an active panel.
  expect(new Set(ended)).toEqual(new Set(['acp-pane-1', 'acp-pane-2']));
  // The test never awaits, so both subscriptions are given up before the pool has passed them on
  // to the relay manager.
  expect(subscribe).not.toHaveBeenCalled();
});

it('keeps what panels show and what was left lately, however many agents a window has seen', () => {
  const tell = (podKey: string) =>
    useAcpSessionStore.getState().addContentChunk(podKey, `Answer of ${podKey}`, 'assistant');
  // Two panels show the same pod. Closing one below lowers its count from 2 to 1, so the pod does
  // not join those that were left.
  const end = keepConversation('shown');
  const endSecond = keepConversation('shown');
  tell('shown');
  end();
  // Ten left pods are kept, so from the eleventh on each closing clears the one left longest ago.
  // After pod 39 these are pods 30 to 39.
  for (let pod = 0; pod < 40; pod++) {
    const leave = keepConversation(`pod ${pod}`);
    tell(`pod ${pod}`);
    leave();
  }
  const kept = [...useAcpSessionStore.getState().cache.keys()];
  // The ten left last and "shown", which still has a panel and doesn't count towards the ten.
  expect(kept).toHaveLength(11);
  expect(kept).toEqual(expect.arrayContaining(['shown', 'pod 30', 'pod 39']));
  // The panel counts outlive the test, so the second panel is closed as well.
  endSecond();
});
