/*
 * Checks labels with and without a translator: a status without an entry shows its raw value,
 * while a translator gets the full key.
 */
import { expect, it } from 'vitest';
import { getPriorityDisplayInfo, getStatusDisplayInfo } from './display-info.tsx';

it('shows a status and a priority that it does not know', () => {
  const t = (key: string) => `<${key}>`;
  expect([
    getStatusDisplayInfo('blocked').label,
    getStatusDisplayInfo('blocked', t).label,
    getPriorityDisplayInfo('none').label,
    getPriorityDisplayInfo('none', t).label,
  ]).toEqual(['blocked', '<tickets.status.blocked>', 'None', '<tickets.priority.none>']);
});
