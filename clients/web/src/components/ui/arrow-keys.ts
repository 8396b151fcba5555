// Arrow keys for lists whose rows take the focus themselves.
import type { KeyboardEvent } from 'react';

const STEPS: Record<string, number | undefined> = { ArrowUp: -1, ArrowDown: 1 };

/**
 * For `onKeyDown` of the element around the rows; `selector` matches the rows. From other elements in it, such as a search
 * field, the keys move to the row at `entry`: 0 is the first, -1 the last.
 */
export function followArrowKeys(
  event: KeyboardEvent<HTMLElement>,
  selector: string,
  entry: 0 | -1 = 0,
): void {
  const step = STEPS[event.key];
  // React passes on the key events of a row's menu as well.
  if (event.defaultPrevented || !event.currentTarget.contains(event.target as Node)) return;
  if (step === undefined || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>(selector)];
  const current = rows.findIndex((row) => row.contains(event.target as Node));
  const next = current < 0 ? rows.at(entry) : rows[current + step];
  if (!next) return;
  event.preventDefault();
  next.focus();
}
