// Runs what a person asks for one after the other: of two choices that are made before the first was answered, the last
// one holds, whichever request is faster.
import { useCallback, useRef } from 'react';

/** Gives what the work gives. Work that fails doesn't keep the next from running. */
export function useInTurn(): <Result>(work: () => Promise<Result>) => Promise<Result> {
  const last = useRef<Promise<unknown>>(Promise.resolve());
  return useCallback((work) => {
    const turn = last.current.then(work, work);
    last.current = turn;
    return turn;
  }, []);
}
