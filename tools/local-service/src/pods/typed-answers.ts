// Answers to an agent as users type them in a terminal.
import type { Question } from './agent-script.ts';

export type Permission = 'yes' | 'always' | 'no';

const PERMISSIONS: readonly Permission[] = ['yes', 'always', 'no'];

/** Also by the first letter; undefined for anything else. */
export function typedPermission(text: string): Permission | undefined {
  const word = text.trim().toLowerCase();
  return PERMISSIONS.find((permission) => permission === word || permission[0] === word);
}

/**
 * The answer to one question, as the agent panel would give it: options are chosen by number or name, several of them
 * with commas between, and anything else is an answer of one's own. Undefined for a number that no option has, "skip"
 * for that word in any case.
 */
export function typedChoice({ options, multiSelect }: Question, text: string): string | undefined {
  const optionOf = (piece: string) =>
    options[Number(piece) - 1]?.label ??
    options.find(({ label }) => label.toLowerCase() === piece.trim().toLowerCase())?.label;
  const pieces = multiSelect ? text.split(',').filter((piece) => piece.trim()) : [text];
  const chosen = pieces.map(optionOf);
  if (chosen.every((label) => label !== undefined)) return [...new Set(chosen)].join(', ');
  if (pieces.some((piece) => /^\s*\d+\s*$/.test(piece))) return undefined;
  return /^\s*skip\s*$/i.test(text) ? 'skip' : text.trim();
}
