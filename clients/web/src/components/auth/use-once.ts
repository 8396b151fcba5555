// For work that must not be done twice, such as redeeming a token, although React may mount a page twice.
import { useEffect, useRef } from 'react';

/** Does the work once for each new value, including the first one, and never for null. */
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
