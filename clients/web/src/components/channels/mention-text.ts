// Mentions while a text is being written: the name that is being typed, and which of those that were picked still stand.
import type { MentionRef } from '@/lib/channels/channel-client.ts';

export interface MentionQuery {
  /** What stands between "@" and the cursor. */
  query: string;
  /** Where its "@" stands. */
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
 * Of the mentions that were picked, those whose "@name" is still in the text; nothing when there are none. Where one name
 * begins like another, the longer one is meant.
 */
export function standingMentions(
  text: string,
  picked: Readonly<Record<string, MentionRef>>,
): Record<string, MentionRef> | undefined {
  const names = Object.keys(picked).sort((one, other) => other.length - one.length);
  const named = new Set(
    [...text.matchAll(/@/g)].map(({ index }) => names.find((name) => text.startsWith(name, index + 1))),
  );
  const standing = Object.entries(picked).filter(([name]) => named.has(name));
  return standing.length > 0 ? Object.fromEntries(standing) : undefined;
}
