// Arrow keys that go from row to row of a list whose rows take the focus themselves.
import type { KeyboardEvent } from 'react';

const STEPS: Record<string, number | undefined> = { ArrowUp: -1, ArrowDown: 1 };

/**
 * For the box around the rows, which are what `selector` finds. From elsewhere in the box the keys lead to the row at
 * `entry`: from a search field to the first one, from a conversation to the last.
 */
export function followArrowKeys(
  event: KeyboardEvent<HTMLElement>,
  selector: string,
  entry: 0 | -1 = 0,
): void {
  const step = STEPS[event.key];
  // A menu that was opened from a row has keys of its own.
  if (event.defaultPrevented || !event.currentTarget.contains(event.target as Node)) return;
  if (step === undefined || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)];
  const current = rows.findIndex((row) => row.contains(event.target as Node));
  const next = current < 0 ? rows.at(entry) : rows[current + step];
  if (!next) return;
  event.preventDefault();
  next.focus();
}
