/*
 * Checks that controllers, iterations and thinking come out of the autopilot cache as they should,
 * whichever way they went in: as a fetched reply, a patch, an event or a snapshot. Input goes in
 * as encoded protobuf messages where the cache expects bytes, and results are read both as records
 * and as bytes that are decoded again. Each test builds its own caches, so no state passes between
 * them. The last one plays two caches against each other, one as the core that hears events and
 * one as the window that is told of them.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  type AutopilotControllerSchema,
  GetIterationsResponseSchema,
  ListAutopilotControllersResponseSchema,
} from '@corvantile/schema/autopilot';
import {
  InsertControllerRequestSchema,
  PatchControllerRequestSchema,
  ReplaceCachedControllersRequestSchema,
  ReplaceCachedIterationsRequestSchema,
} from '@corvantile/schema/autopilot_state';
import { expect, it } from 'vitest';
import { decodeMessage, encodeMessage } from '../messages/encoded.ts';
import { AutopilotCache } from './autopilot-cache.ts';

const fetched = (...items: MessageInitShape<typeof AutopilotControllerSchema>[]) => {
  const cache = new AutopilotCache();
  cache.applyFetchedControllers(encodeMessage(ListAutopilotControllersResponseSchema, { items }));
  return cache;
};
const controller = (autopilotControllerKey: string, phase: string) => ({
  autopilotControllerKey,
  podKey: 'p',
  phase,
});

it('shows the controller of a pod that is still at work', () => {
  // The ended controller comes first on purpose: the lookup by active phase has to pass over it,
  // while the JSON lookup takes the pod's first controller whatever its phase.
  const cache = fetched(controller('old', 'stopped'), controller('new', 'running'));
  expect(cache.activeController('p')?.autopilot_controller_key).toBe('new');
  expect(JSON.parse(cache.getControllerByPodKeyJson('p') ?? '')).toMatchObject({ phase: 'stopped' });
  const ended = fetched(controller('old', 'stopped'));
  expect(ended.activeController('p')).toBeUndefined();
  expect(ended.controllerByPodKeyBytes('p')).toHaveLength(0);
});

it('takes a missing circuit breaker for closed', () => {
  const cache = fetched(controller('a', 'running'));
  expect(cache.controllers[0]?.circuit_breaker.state).toBe('closed');
  // The bytes carry the word too, so a window that decodes them doesn't have to fill it in.
  const read = decodeMessage(ReplaceCachedControllersRequestSchema, cache.controllersBytes());
  expect(read.controllers[0]?.circuitBreakerState).toBe('closed');
});

it('patches a known controller, taking away what the patch lacks, and adds none', () => {
  const cache = fetched({ ...controller('a', 'running'), prompt: 'tidy up', maxIterations: 10 });
  // Key 'b' isn't on the list, so its patch must leave no record behind.
  for (const key of ['a', 'b']) {
    const patch = { autopilotControllerKey: key, controller: controller(key, 'paused') };
    cache.patchController(encodeMessage(PatchControllerRequestSchema, patch));
  }
  expect(cache.controllers).toMatchObject([{ phase: 'paused', max_iterations: 0 }]);
  expect(cache.controllers[0]?.prompt).toBeUndefined();
});

it('encodes fetched iterations without the results that they don’t have', () => {
  const cache = fetched();
  // The empty result stands for none: it must come out as an absent field, not as an empty text.
  const items = [{ id: 1n, iterationNumber: 4, status: 'completed', result: '' }];
  cache.applyFetchedIterations('a', encodeMessage(GetIterationsResponseSchema, { items }));
  const [iteration] = decodeMessage(
    ReplaceCachedIterationsRequestSchema,
    cache.iterationsBytes('a'),
  ).iterations;
  expect(iteration).toMatchObject({ controllerKey: 'a', iterationNumber: 4n, status: 'completed' });
  expect(iteration?.result).toBeUndefined();
  expect(cache.iterations('a')).toMatchObject([{ iteration: 4, phase: 'completed' }]);
});

it('carries what events brought to the core over to a window', () => {
  const [core, window] = [fetched(controller('a', 'running')), new AutopilotCache()];
  const send = (type: string, data: object) =>
    core.applyEvent({ type: `autopilot:${type}`, data: { autopilot_controller_key: 'a', ...data } });
  send('iteration', { iteration: { id: '1', iteration_number: 1, status: 'started' } });
  // Same id as the event before, so it takes the place of the 'started' record; the list stays one
  // long.
  send('iteration', { iteration: { id: '1', iteration_number: 1, status: 'completed' } });
  send('thinking', { thinking_json: '{"confidence":0.5}' });
  send('thinking', { thinking_json: '{"confidence":0.9}' });
  send('status_changed', { controller: { autopilot_controller_key: 'a', pod_key: 'p', phase: 'paused' } });
  window.applySnapshot(
    core.controllersBytes(),
    'a',
    core.iterationsBytes('a'),
    core.getThinkingJson('a') ?? '',
    core.getThinkingHistoryJson('a') ?? '',
  );
  expect(window.activeController('p')?.phase).toBe('paused');
  expect(window.iterations('a')).toMatchObject([{ id: 1, phase: 'completed' }]);
  expect(window.thinking('a')).toEqual({ confidence: 0.9 });
  // The latest thinking replaces the one before, but the history holds both entries.
  expect(JSON.parse(window.getThinkingHistoryJson('a') ?? '')).toHaveLength(2);

  // After an event the one controller alone comes: the others stay as they are.
  core.insertController(
    encodeMessage(InsertControllerRequestSchema, { controller: controller('b', 'running') }),
  );
  // Empty bytes and empty texts mean that nothing was told about them; the last argument makes the
  // list a part, so 'a' isn't dropped.
  window.applySnapshot(core.controllersBytes('b'), 'b', [], '', '', true);
  expect(window.controllers).toMatchObject([{ phase: 'paused' }, { phase: 'running' }]);

  // Empty bytes decode to a message without controllers, and as a whole list that empties the
  // window's. With no key given, the thinking of 'a' isn't touched.
  window.applySnapshot([], '', [], '', '');
  expect(window.controllers).toEqual([]);
  expect(window.thinking('a')).not.toBeNull();
});
