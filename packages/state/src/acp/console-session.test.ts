/*
 * Checks that events build on the known session while a snapshot starts again from the empty one,
 * which is why the mode is null at the end.
 */
import { expect, it } from 'vitest';
import { ConsoleSessions } from './console-session.ts';

it('takes over what an event carries, and replaces all by a snapshot', () => {
  const sessions = new ConsoleSessions();
  // `tasks` holds a list, so the text "none" is ignored and the empty list stays.
  sessions.applyEvent('p', '{"type":"quenby.mode","mode":"plan","tasks":"none"}');
  expect(sessions.session('p')).toMatchObject({ mode: 'plan', tasks: [], bg_tasks: [] });
  sessions.applyEvent('p', '{"type":"quenby.tasks","tasks":[1]}');
  expect(sessions.session('p')).toMatchObject({ mode: 'plan', tasks: [1] });
  sessions.applySnapshot('p', '{"crons":[2]}');
  expect(sessions.session('p')).toMatchObject({ mode: null, tasks: [], crons: [2] });
  expect(sessions.session('other')).toBeNull();
});
