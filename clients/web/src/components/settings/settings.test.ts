/*
 * Checks how an address is read into a scope and a tab, and that the usage entry of the
 * organisation scope depends on the role.
 */
import { expect, test } from 'vitest';
import { settingsEntries } from './settings-entries.ts';
import { readSettingsLocation } from './settings-location.ts';

test.each([
  ['/acme/settings', 'personal', 'general'],
  ['/acme/settings?scope=organization', 'organization', 'general'],
  ['/acme/settings?scope=&tab=git', 'personal', 'git'],
  ['/acme/settings?scope=team&tab=members', 'organization', 'members'],
  ['/settings/git', 'personal', 'git'],
  ['/support/4', 'personal', 'support'],
])('%s shows the %s tab %s', (address, scope, tab) => {
  // An address without "?" leaves `query` undefined, which gives empty parameters, so
  // "/settings/git" gets its tab from the path alone.
  const [path = '', query] = address.split('?');
  expect(readSettingsLocation(path, new URLSearchParams(query))).toEqual({ scope, tab });
});

test('only owners and administrators are offered the token usage', () => {
  const ids = (role: string) => settingsEntries('organization', { role, agents: [] }).map(({ id }) => id);
  const forMembers = ids('member');
  expect(ids('admin').filter((id) => !forMembers.includes(id))).toEqual(['usage']);
});
