/*
 * Tests the functions behind the loop form, the side panel and the run controls directly, without
 * rendering a component. Sample loops are encoded, decoded and passed through `loopToCache`, so
 * the functions get the snake_case records that the cache holds and not the camelCase fields
 * written here. The form tests go from a record through `formOf` to `changesOf` or `inputOf`,
 * which give the fields to send.
 */
import { LoopSchema } from '@corvantile/schema/loop';
import { loopToCache } from '@corvantile/state/loop/loop-records.ts';
import { decodeMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { expect, it, test } from 'vitest';
import { formatDuration } from '@/lib/time/duration-text.ts';
import {
  changesOf,
  concurrentRunsIn,
  formOf,
  inputOf,
  retainedRunsIn,
  savedBundles,
  timeoutIn,
} from './form/loop-form.ts';
import { firstLoop, loopInPath, loopsMatching } from './loop-list.ts';
import { canRunNow, loopLook, promptGlimpse, successRate } from './loop-looks.ts';

const loop = (fields: Parameters<typeof encodeMessage<typeof LoopSchema>>[1]) =>
  loopToCache(decodeMessage(LoopSchema, encodeMessage(LoopSchema, fields)));

/**
 * The prompt's outer white space, the timeout of 0 and the absent run limit are deliberate: the
 * tests below show how the form treats them.
 */
const saved = loop({
  slug: 'nightly',
  name: 'Nightly',
  description: 'Reads',
  promptTemplate: ' Look \n',
  agentSlug: 'quenby',
  runnerId: 3n,
  branchName: 'next',
  callbackUrl: 'https://chat.example',
  cronExpression: '0 4 * * *',
  concurrencyPolicy: 'queue',
  timeoutMinutes: 0,
  sessionPersistence: false,
});

it('sends only the changed fields of an edit', () => {
  const start = formOf(saved);
  // An untouched form must give no changes, although the form shows a timeout of 60 where the
  // record has 0.
  expect(changesOf(start, formOf(saved))).toEqual({});
  expect(changesOf(start, { ...start, name: ' Nightly 2 ' })).toEqual({ name: 'Nightly 2' });
});

it('sends emptied and removed fields as empty', () => {
  const start = formOf(saved);
  // Cleared fields have to appear in the result, because a field that is left out counts as
  // unchanged.
  const emptied = {
    ...start,
    description: '',
    callbackUrl: '',
    branch: '',
    runnerId: null,
    cronEnabled: false,
  };
  expect(changesOf(start, emptied)).toEqual({
    description: '',
    callback_url: '',
    branch_name: '',
    runner_id: null,
    cron_expression: '',
  });
  // The form keeps the expression, for when the schedule is switched on again.
  expect(emptied.cronExpression).toBe('0 4 * * *');
});

it('shows a saved loop with usable limits, and starts a new one with the defaults', () => {
  expect(formOf(saved)).toMatchObject({
    timeoutMinutes: 60,
    maxConcurrentRuns: 1,
    sessionPersistence: false,
  });
  expect(inputOf(formOf())).toMatchObject({
    execution_mode: 'autopilot',
    sandbox_strategy: 'persistent',
    concurrency_policy: 'skip',
    session_persistence: true,
    used_env_bundles: [],
  });
});

it('chooses the saved bundles that are still offered, in their order', () => {
  const offered = [
    { name: 'Key', kind: 'credential' },
    { name: 'A', kind: 'runtime' },
    { name: 'B', kind: 'runtime' },
  ];
  // 'Gone' is dropped because it isn't offered. B stays before A as it was saved, not as it is
  // offered, and the credential goes first in the input.
  const chosen = savedBundles(['Gone', 'B', 'Key', 'A'], offered);
  expect(chosen).toEqual({ credentialName: 'Key', runtimeBundleNames: ['B', 'A'] });
  expect(inputOf({ ...formOf(), ...chosen }).used_env_bundles).toEqual(['Key', 'B', 'A']);
});

// Zero gives the default of each field, a negative number the lowest value, and a fraction is cut
// off. The upper limit is the largest signed 32-bit integer.
test.each([
  ['', 60, 1, 0],
  ['0', 60, 1, 0],
  ['-5', 1, 1, 0],
  ['25', 25, 25, 25],
  ['2.7', 2, 2, 2],
  ['99999999999', 2 ** 31 - 1, 2 ** 31 - 1, 2 ** 31 - 1],
])('"%s" in the number fields', (text, timeout, atOnce, kept) => {
  expect([timeoutIn(text), concurrentRunsIn(text), retainedRunsIn(text)]).toEqual([timeout, atOnce, kept]);
});

test.each([
  [45, '45s'],
  [60, '1m'],
  [90, '1m 30s'],
  [3600, '1h'],
  [3661, '1h 1m'],
  [7322, '2h 2m'],
])('%d seconds read "%s"', (seconds, text) => {
  expect(formatDuration(seconds)).toBe(text);
});

it('runs at once only when it is enabled and has room for a run', () => {
  // With a limit of 2, one active run leaves room and two don't.
  const enabled = { slug: 'a', status: 'enabled', maxConcurrentRuns: 2 };
  const canRun = (fields: object) => canRunNow(loop({ ...enabled, ...fields }));
  expect([
    canRun({ activeRunCount: 1n }),
    canRun({ activeRunCount: 2n }),
    canRun({ status: 'disabled' }),
    canRun({ maxConcurrentRuns: 0 }),
  ]).toEqual([true, false, false, false]);
  expect(loopLook(loop({ status: 'disabled', activeRunCount: 1n }))).toBe('running');
  expect(successRate(loop({ totalRuns: 3n, successfulRuns: 2n }))).toBe(67);
  expect(successRate(loop({}))).toBeUndefined();
  expect(promptGlimpse(`${'x'.repeat(100)}\nmore`)).toBe('x'.repeat(42));
});

it('finds loops by name or slug, and goes to the first enabled one', () => {
  const loops = [
    loop({ slug: 'ab-1', name: 'Tide' }),
    loop({ slug: 'cd', name: 'Buoy AB', status: 'enabled' }),
  ];
  // Case is ignored, so 'AB' finds the slug 'ab-1' too. A single space is a real search: only
  // 'Buoy AB' contains one.
  expect(loopsMatching(loops, 'AB')).toHaveLength(2);
  expect(loopsMatching(loops, ' ')).toHaveLength(1);
  expect([firstLoop(loops)?.slug, firstLoop(loops.slice(0, 1))?.slug, firstLoop([])]).toEqual([
    'cd',
    'ab-1',
    undefined,
  ]);
  expect([loopInPath('/acme/loops/cd'), loopInPath('/acme/loops')]).toEqual(['cd', undefined]);
});
