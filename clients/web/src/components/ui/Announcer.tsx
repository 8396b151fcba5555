// Tells people who can't see the window what has come in. A screen reader says it once, when it has time.
import { useEffect, useRef } from 'react';
import { create } from 'zustand';
import { cutText } from '@/lib/i18n/cut-text.ts';

interface Announcement {
  id: number;
  text: string;
}

const useAnnouncements = create<readonly Announcement[]>(() => []);
let count = 0;

/** Characters. The rest is read in the conversation itself. */
const LONGEST = 400;
/** Of Markdown, which would be read as "star star" and "vertical bar". */
const MARKS = /\*\*|`+|^#+ |\|[-:| ]*/gm;
/** Screen readers take in at once what is added. Later it would only be in the way of those who read through the page. */
const STAYS_MS = 5000;

export function announce(text: string): void {
  count += 1;
  const announcement = { id: count, text: cutText(text, LONGEST).replace(MARKS, '') };
  useAnnouncements.setState((all) => [...all, announcement], true);
  setTimeout(
    () => useAnnouncements.setState((all) => all.filter((other) => other !== announcement), true),
    STAYS_MS,
  );
}

/** Stands once in a window, and before there is anything to say: what a region holds from the start is not read. */
export function Announcer() {
  const announcements = useAnnouncements();
  return (
    <div role="log" aria-live="polite" aria-relevant="additions" className="sr-only">
      {announcements.map(({ id, text }) => (
        <p key={id}>{text}</p>
      ))}
    </div>
  );
}

/** More at once are what was missed while the connection was away. */
const MOST_AT_ONCE = 3;

/**
 * Announces what is added to a conversation while it is open, never what loads. `newest` grows with each entry, and is
 * undefined until the conversation is there; `textsAfter` gives what has been added since.
 */
export function useAnnouncedEntries(
  newest: number | undefined,
  textsAfter: (known: number) => string[],
): void {
  const known = useRef(newest);
  const read = useRef(textsAfter);
  read.current = textsAfter;
  useEffect(() => {
    const before = known.current;
    known.current = newest;
    if (before === undefined || newest === undefined || newest <= before) return;
    const texts = read.current(before);
    if (texts.length <= MOST_AT_ONCE) texts.forEach(announce);
  }, [newest]);
}
