/*
 * Plays a first request that fails and a second one through the same `createOnce`, against a list
 * that stands for the service's records, and checks whether the second takes an existing record or
 * creates one.
 */
import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { expect, it } from 'vitest';
import { creationsOf } from './create-once.ts';

const lost = serviceErrorToError({ kind: 'network', message: 'The reply was lost' });
const refused = serviceErrorToError({ kind: 'http', status: 400, message: 'No such agent' });

// The columns are the name of the case, the first failure, what the service stored in spite of it,
// the second input, and the records expected besides the earlier one.
it.each([
  ['takes what a request without a reply has created', lost, 'winch', 'winch', ['winch']],
  ['creates what a request without a reply has not created', lost, undefined, 'winch', ['winch']],
  ['creates another record after another input', lost, 'winch', 'anchor', ['winch', 'anchor']],
  ['creates after a refusal', refused, undefined, 'winch', ['winch']],
])('%s', async (_what, error, created, next, expected) => {
  // Has the same name and a current time, so only its id among the known ones keeps it from being
  // taken for the lost record.
  const earlier = { id: 1, name: 'winch', created_at: new Date().toISOString() };
  const stored = [earlier];
  const add = (name: string) => {
    const record = { ...earlier, id: stored.length + 1, name };
    stored.push(record);
    return record;
  };
  const createOnce = creationsOf<typeof earlier>();
  const send = (input: string, create: () => Promise<typeof earlier>) =>
    createOnce({
      input,
      known: [...stored],
      create,
      find: async (isNew) => stored.find((record) => isNew(record) && record.name === input),
    });
  const first = send('winch', async () => {
    if (created) add(created);
    throw error;
  });
  await expect(first).rejects.toBe(error);
  const record = await send(next, async () => add(next));
  expect(record.name).toBe(next);
  // In the first row, record 2 was stored before the error, and the second request finds it.
  // Creating again would give two winches here.
  expect(stored.slice(1).map(({ name }) => name)).toEqual(expected);
});
