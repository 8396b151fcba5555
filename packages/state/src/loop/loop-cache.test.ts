/*
 * Checks how loops and runs turn into cached records and back, and how patches change a
 * `LoopCache`. Input is encoded first, so the tests go through the same decoding as real replies
 * and requests. The patch test relies on its order: lists are loaded first, since a patch only
 * changes what is already there.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { ListLoopsResponseSchema, ListRunsResponseSchema, LoopSchema } from '@corvantile/schema/loop';
import {
  PatchLoopFromActionRequestSchema,
  PatchLoopRunStatusRequestSchema,
} from '@corvantile/schema/loop_state';
import { expect, it } from 'vitest';
import { decodeMessage, encodeMessage } from '../messages/encoded.ts';
import { LoopCache } from './loop-cache.ts';
import { cacheToProtoLoop, loopToCache } from './loop-records.ts';

/**
 * Encoded and decoded once, so that fields not given have the values a decoded message has.
 */
const loop = (fields: MessageInitShape<typeof LoopSchema>) =>
  decodeMessage(LoopSchema, encodeMessage(LoopSchema, fields));
const runs = (...ids: bigint[]) =>
  encodeMessage(ListRunsResponseSchema, { items: ids.map((id) => ({ id, status: 'running' })) });

it('keeps absent ids absent and counters that are 0 at 0', () => {
  // `[1]` is valid JSON but no object, and `{` is broken. Neither is kept: the first field falls
  // back to `{}`, the second is absent.
  const record = loopToCache(loop({ slug: 'nightly', autopilotConfigJson: '[1]', promptVariablesJson: '{' }));
  expect(record).toMatchObject({
    total_runs: 0,
    organization_id: 0,
    autopilot_config: {},
    used_env_bundles: [],
  });
  const { repository_id, runner_id, ticket_id, avg_duration_sec, prompt_variables, cron_expression } = record;
  expect([repository_id, runner_id, ticket_id, avg_duration_sec, prompt_variables, cron_expression]).toEqual(
    Array(6).fill(undefined),
  );
});

it('writes an object as JSON and leaves a text that is JSON already', () => {
  const record = loopToCache(loop({ configOverridesJson: '{"model":"large"}' }));
  expect(cacheToProtoLoop(record).configOverridesJson).toBe('{"model":"large"}');
  // The space after the colon shows that the text is passed through: parsing and writing it again
  // would drop the space, and stringifying it would add quotes.
  const asText = { ...record, config_overrides: '{"model": "large"}' as never };
  expect(cacheToProtoLoop(asText).configOverridesJson).toBe('{"model": "large"}');
});

it('patches a known run and loop, and adds none', () => {
  const cache = new LoopCache();
  cache.applyFetchedRuns(runs(1n, 2n));
  // Run 9 isn't loaded, so its patch must neither add a run nor disturb the order.
  for (const runId of [2n, 9n]) {
    cache.patchLoopRunStatus(encodeMessage(PatchLoopRunStatusRequestSchema, { runId, status: 'completed' }));
  }
  expect(cache.runs.map(({ id, status }) => [id, status])).toEqual([
    [1, 'running'],
    [2, 'completed'],
  ]);

  cache.applyFetchedLoops(
    encodeMessage(ListLoopsResponseSchema, { items: [{ slug: 'a', description: 'old' }] }),
  );
  for (const slug of ['a', 'b']) {
    const patch = { slug, loop: { slug, status: 'disabled' } };
    cache.patchLoopFromAction(encodeMessage(PatchLoopFromActionRequestSchema, patch));
  }
  expect(cache.loops).toMatchObject([{ slug: 'a', status: 'disabled' }]);
  // The patch carries no description. Its converted record still has that key, as undefined, and
  // the spread over the old record therefore replaces "old".
  expect(cache.loops[0]?.description).toBeUndefined();
});
