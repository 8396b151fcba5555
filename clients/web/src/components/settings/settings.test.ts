import { expect, test } from 'vitest';
import { organizationEntries } from './settings-entries.ts';
import { readSettingsLocation } from './settings-location.ts';

test.each([
  ['', 'personal', 'general'],
  ['scope=organization', 'organization', 'general'],
  ['scope=&tab=git', 'personal', 'git'],
  ['scope=team&tab=members', 'organization', 'members'],
])('"?%s" shows the %s tab %s', (query, scope, tab) => {
  expect(readSettingsLocation(new URLSearchParams(query))).toEqual({ scope, tab });
});

test('only owners and administrators are offered the token usage', () => {
  const ids = (role: string | undefined) => organizationEntries(role).map(({ id }) => id);
  expect(ids('member')).toHaveLength(5);
  expect(ids('admin').slice(-2)).toEqual(['usage', 'billing']);
});
