/*
 * Checks how repeated calls for one key share requests, using a service whose replies the tests
 * release by hand. `slowService` keeps one open promise per request sent, so the length of
 * `answers` counts requests, and settling an entry decides when that request ends. The tests wait
 * with `settled` between steps, because `ask` sends in a microtask and not at once.
 */
import { expect, test } from 'vitest';
import { resetOrgScopedServices } from '@/lib/workspace/org-scoped-resets.ts';
import { repeatedRequest } from './repeated-request.ts';

function slowService() {
  const answers: PromiseWithResolvers<string>[] = [];
  const requests = repeatedRequest(() => {
    const answer = Promise.withResolvers<string>();
    answers.push(answer);
    return answer.promise;
  });
  return { answers, requests };
}
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('all calls during a request share the next one', async () => {
  const { answers, requests } = slowService();
  const first = [requests.ask('a'), requests.ask('a')];
  await settled();
  const later = [requests.ask('a'), requests.ask('a'), requests.ask('a')];
  await settled();
  expect(answers).toHaveLength(1);
  answers[0]!.resolve('old');
  // The shared follow-up is sent only after the first reply, so `answers[1]` doesn't exist before
  // this wait.
  await settled();
  answers[1]!.resolve('new');
  expect(await Promise.all([...first, ...later])).toEqual(['old', 'old', 'new', 'new', 'new']);
  expect([answers.length, requests.isRunning('a')]).toEqual([2, false]);
});

test('a failure rejects only the calls that share the request', async () => {
  const { answers, requests } = slowService();
  const first = requests.ask('a');
  await settled();
  const later = requests.ask('a');
  answers[0]!.reject(new Error('busy'));
  await expect(first).rejects.toThrow('busy');
  await settled();
  answers[1]!.resolve('new');
  expect(await later).toBe('new');
});

test('calls in another organisation do not wait for the former one', async () => {
  const { answers, requests } = slowService();
  void requests.ask('a');
  await settled();
  // Empties the map of running requests, so the next `ask` starts its own although the first never
  // ends.
  resetOrgScopedServices();
  void requests.ask('a');
  await settled();
  expect(answers).toHaveLength(2);
});
