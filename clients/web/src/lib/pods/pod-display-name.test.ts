/*
 * Checks labels and mention names with a table that goes down the order of preference, from the
 * alias to the bare short key.
 */
import { expect, it } from 'vitest';
import { getMentionSafeName, getPodDisplayName } from './pod-display-name.ts';

const pod_key = '0123456789';

// The limit is 20: of 21 characters, 17 stay and three dots follow, while exactly 20 pass uncut.
it.each([
  [{ alias: '  Seat map ', title: 'x' }, 'Seat map'],
  [{ alias: ' ', ticket: { title: 'Twenty-one characters' } }, 'Twenty-one charac...'],
  [{ alias: 'Ship the release 🚀🚀🚀' }, 'Ship the release ...'],
  [{ title: 'Exactly twenty chars' }, 'Exactly twenty chars'],
  [{ ticket: { slug: 'WEB-7' }, agent: { name: 'Aider' } }, 'WEB-7'],
  [{ agent: { name: 'Aider' } }, 'Aider (01234567)'],
  [{}, '01234567...'],
])('names the pod %j "%s"', (pod, name) => {
  expect(getPodDisplayName({ pod_key, ...pod })).toBe(name);
});

it('turns a name into a single word for mentions', () => {
  expect(getMentionSafeName({ pod_key, alias: 'Seat  map' })).toBe('Seat_map');
});
