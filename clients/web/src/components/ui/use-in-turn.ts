// A queue for the changes that the user asks for: each request starts when the one before has been answered, so that the
// last change holds.
import { useCallback, useRef } from 'react';

/** Returns the result of `work`. A failure doesn't stop the work behind it. */
export function useInTurn(): <Result>(work: () => Promise<Result>) => Promise<Result> {
  const last = useRef<Promise<unknown>>(Promise.resolve());
  return useCallback((work) => {
    const turn = last.current.then(work, work);
    last.current = turn;
    return turn;
  }, []);
}
