/*
 * Checks what `MeshCache` takes over from node texts and events, and which fields its records
 * leave out. Both tests load the same small topology through an encoded request, then read it back
 * as bytes or JSON.
 */
import { MeshTopologySchema } from '@corvantile/schema/mesh';
import { ReplaceTopologyRequestSchema } from '@corvantile/schema/mesh_state';
import { expect, it } from 'vitest';
import { decodeMessage, encodeMessage } from '../messages/encoded.ts';
import { MeshCache } from './mesh-cache.ts';

/**
 * Most fields are missing on purpose, so that the tests can tell defaults from absent values.
 */
const topology = {
  nodes: [{ podKey: 'a', status: 'running', title: 'Docs' }],
  edges: [{ id: 1n, source: 'a', target: 'b' }],
  channels: [{ name: 'general' }],
  runners: [{ status: 'online' }],
};

it('changes only the status of a node', () => {
  const cache = new MeshCache();
  // No topology is loaded yet, so the patch finds no node and mustn't create a topology.
  cache.updateNode('{"pod_key":"a","status":"failed"}');
  expect(cache.topology).toBeNull();

  cache.replaceTopology(encodeMessage(ReplaceTopologyRequestSchema, { topology }));
  // Only the first text may have an effect, and of it only the status, not the title. The others
  // name an unknown node, are broken, or are no object.
  for (const text of ['{"pod_key":"a","status":"paused","title":"Other"}', '{"pod_key":"zz"}', '{', '[]']) {
    cache.updateNode(text);
  }
  expect(decodeMessage(MeshTopologySchema, cache.topologyBytes()).nodes).toMatchObject([
    { podKey: 'a', status: 'paused', title: 'Docs', runnerId: 0n },
  ]);
  cache.applyEvent({ type: 'pod:agent_status_changed', data: { pod_key: 'a', agent_status: 'idle' } });
  expect(JSON.parse(cache.getNodeJson('a'))).toMatchObject({ status: 'paused', agent_status: 'idle' });
});

it('leaves out what a link, a channel or a runner has none of', () => {
  const cache = new MeshCache();
  cache.replaceTopology(encodeMessage(ReplaceTopologyRequestSchema, { topology }));
  // The trip through JSON drops undefined keys, so the checks below see only what really gets
  // written.
  const { nodes, edges, channels, runners } = JSON.parse(JSON.stringify(cache.topology));
  expect(nodes[0]).toMatchObject({ runner_id: 0 });
  expect(nodes[0]).not.toHaveProperty('agent_status');
  expect(edges).toEqual([{ id: 1, source: 'a', target: 'b' }]);
  expect(channels).toEqual([{ id: 0, name: 'general', pod_keys: [], message_count: 0, is_archived: false }]);
  expect(runners[0]).toEqual({ id: 0, status: 'online', max_concurrent_pods: 0, current_pods: 0 });

  cache.selectNode('a');
  // Empty input decodes to a request without a topology, which resets it to null while the
  // selection stays.
  cache.replaceTopology([]);
  expect([cache.topology, cache.selectedNode]).toEqual([null, 'a']);
});
