// Announces new messages to screen readers, which read them out once, when they are idle.
import { useEffect, useRef } from 'react';
import { create } from 'zustand';
import { cutText } from '@/lib/i18n/cut-text.ts';

interface Announcement {
  id: number;
  text: string;
}

const useAnnouncements = create<readonly Announcement[]>(() => []);
let count = 0;

/** Characters. The rest can be read in the conversation. */
const LONGEST = 400;
/** Markdown syntax, which would be read as "star star" and "vertical bar". */
const MARKS = /\*\*|`+|^#+ |\|[-:| ]*/gm;
/** Screen readers notice a new text at once. It is removed afterwards, so that it isn't read again as part of the page. */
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

/** Once in each window, from the start: screen readers don't announce texts that appear together with their region. */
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

/** While the user types, a text such as "nothing found" may come and go. */
const SETTLES_MS = 700;

/** A text on the screen that is announced when it has appeared, and stays. */
export function AnnouncedText({ children }: { children: string }) {
  useEffect(() => {
    const timer = setTimeout(() => announce(children), SETTLES_MS);
    return () => clearTimeout(timer);
  }, [children]);
  return children;
}

/** More at once have been missed while the connection was lost, and aren't announced. */
const MOST_AT_ONCE = 3;

/**
 * Announces what is added to a conversation while it is open, not its history. `newest` grows with each entry, and is
 * undefined until the conversation has loaded; `textsAfter` returns the texts added since.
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
