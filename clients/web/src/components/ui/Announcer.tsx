// Announces new messages to screen readers, which read them out once, when they are idle.
import { useEffect } from 'react';
import { announce, useAnnouncements } from './announcements.ts';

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
