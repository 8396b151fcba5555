// A value that follows another one after a pause, for searches that send a request while the user types.
import { useEffect, useState } from 'react';

export function useDebounced<Value extends string | null>(value: Value, delayMs: number): Value {
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), delayMs);
    return () => clearTimeout(timer);
  }, [value, delayMs]);
  return settled;
}
