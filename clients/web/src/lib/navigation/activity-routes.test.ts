/*
 * Checks the mapping between paths and activities in both directions: the segment after the slug
 * decides, even if the slug is itself an activity's name, while a leading 'settings' takes
 * precedence and inherited object names match nothing.
 */
import { expect, test } from 'vitest';
import { activityOfPath, activityRoute } from './activity-routes.ts';

test.each([
  ['/acme/tickets/PRJ-12', 'tickets'],
  ['/acme/runners/7', 'runners'],
  ['/settings/git', 'settings'],
  ['/tickets/workspace', 'workspace'],
  ['/channels/loops/mesh', 'loops'],
  ['/support', undefined],
  ['/acme/toString', undefined],
])('%s belongs to %s', (path, activity) => {
  expect(activityOfPath(path)).toBe(activity);
});

test('an unknown activity opens the workspace', () => {
  expect(['blocks', 'infra', 'whatever'].map((activity) => activityRoute(activity, 'acme'))).toEqual([
    '/acme/blocks',
    '/acme/infra?tab=runners',
    '/acme/workspace',
  ]);
});
