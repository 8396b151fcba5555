/*
 * Checks, with a small mesh of two pods, which channels and bindings `surroundingsOf` assigns to
 * one of them.
 */
import type { CachedMeshTopology } from '@corvantile/state/mesh/mesh-records.ts';
import { expect, test } from 'vitest';
import { surroundingsOf } from './pod-surroundings.ts';

test('a binding of a pod to itself counts once, as incoming', () => {
  const topology: CachedMeshTopology = {
    nodes: [],
    runners: [],
    channels: [
      { id: 1, name: 'build', pod_keys: ['a', 'b'], message_count: 0, is_archived: false },
      { id: 2, name: 'other', pod_keys: ['b'], message_count: 0, is_archived: false },
    ],
    edges: [
      { id: 1, source: 'a', target: 'a' },
      { id: 2, source: 'a', target: 'b' },
      { id: 3, source: 'b', target: 'a' },
    ],
  };
  // Binding 1 has 'a' at both ends: it passes the test for the target and is left out of the
  // outgoing ones. Channel 2 lists only 'b'.
  const { podChannels, incomingBindings, outgoingBindings } = surroundingsOf('a', topology);
  const ids = [podChannels, incomingBindings, outgoingBindings].map((list) => list.map(({ id }) => id));
  expect(ids).toEqual([[1], [1, 3], [2]]);
});
