// For work that must not be done twice, such as redeeming a token: a page may be mounted twice, and is drawn often.
import { useEffect, useRef } from 'react';

/** Does the work once for each new value, from the first on. Without a value there is nothing to do. */
export function useOnceFor(value: string | null, work: (value: string) => void): void {
  const done = useRef<string>(null);
  useEffect(() => {
    if (!value || done.current === value) return;
    done.current = value;
    work(value);
  });
}

/** Does the work when the page opens. */
export function useOnce(work: () => void): void {
  useOnceFor('opened', work);
}
