/*
 * Checks how typed text is scored against the commands' texts, and how the scores order the
 * groups.
 */
import { expect, it } from 'vitest';
import { byMatch, matchTexts } from './match-commands.ts';

const go = { commands: [{ label: 'Go to Channels', keywords: ['chat', 'messages', 'collaboration'] }] };
const make = { commands: [{ label: 'Create New Ticket', keywords: ['issue'] }] };

it('matches a command only if one of its texts contains the characters in this order', () => {
  const { label, keywords } = go.commands[0]!;
  const matches = (text: string) => matchTexts(text, [label, ...keywords]) > 0;
  // "seat" must fail though its letters occur in order across "Channels", "messages" and
  // "collaboration": each text is matched alone.
  expect([matches('GTC'), matches('collab'), matches('seat')]).toEqual([true, true, false]);
});

it('finds a command with and without the accents of its language', () => {
  const found = (text: string) => matchTexts(text, ['Ir a Configuración']) > 0;
  expect([found('configuracion'), found('Configuración'), found('sesion')]).toEqual([true, true, false]);
});

it('puts the group with the best match first', () => {
  // The group without a match scores 0 and moves down, but isn't removed.
  expect(byMatch('new', [go, make])).toEqual([make, go]);
  expect(byMatch('', [go, make])).toEqual([go, make]);
});
