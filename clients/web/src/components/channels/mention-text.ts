// Mentions in an input field: the name that is being typed, and the picked mentions that are still in the text.
import type { MentionRef } from '@/lib/channels/channel-client.ts';

export interface MentionQuery {
  /** The text between "@" and the cursor. */
  query: string;
  /** The index of the "@". */
  startIndex: number;
}

export function getMentionQuery(text: string, cursor: number): MentionQuery | undefined {
  const before = text.slice(0, cursor);
  const startIndex = before.lastIndexOf('@');
  if (startIndex < 0 || /\S/.test(before[startIndex - 1] ?? ' ')) return undefined;
  const query = before.slice(startIndex + 1);
  return /\s/.test(query) ? undefined : { query, startIndex };
}

/**
 * The picked mentions whose "@name" is still in the text. Undefined if there are none. If one name starts with another, the
 * longer one is meant.
 */
export function mentionsInText(
  text: string,
  picked: Readonly<Record<string, MentionRef>>,
): Record<string, MentionRef> | undefined {
  const names = Object.keys(picked).sort((one, other) => other.length - one.length);
  const named = new Set(
    [...text.matchAll(/@/g)].map(({ index }) => names.find((name) => text.startsWith(name, index + 1))),
  );
  const present = Object.entries(picked).filter(([name]) => named.has(name));
  return present.length > 0 ? Object.fromEntries(present) : undefined;
}
