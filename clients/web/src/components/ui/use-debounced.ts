// A text that the user types, once typing has paused: for searches that ask the service.
import { useEffect, useState } from 'react';

const DEBOUNCE_MS = 300;

export function useDebounced(text: string): string {
  const [settled, setSettled] = useState(text);
  useEffect(() => {
    const timer = setTimeout(setSettled, DEBOUNCE_MS, text);
    return () => clearTimeout(timer);
  }, [text]);
  return settled;
}
