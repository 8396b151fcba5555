// Does something whenever the user comes back to the window, for data that no event keeps up to date.
import { useEffect, useRef } from 'react';

export function useOnReturn(work: () => unknown, isOn = true): void {
  const latest = useRef(work);
  latest.current = work;
  useEffect(() => {
    if (!isOn) return;
    const run = () => void latest.current();
    window.addEventListener('focus', run);
    return () => window.removeEventListener('focus', run);
  }, [isOn]);
}
