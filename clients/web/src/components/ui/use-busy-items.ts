// Which items of a list have a request under way, so that their buttons can show it.
import { useCallback, useState } from 'react';

export interface BusyItems<Id> {
  ids: ReadonlySet<Id>;
  /** Returns the result of `work`. */
  during: <Result>(id: Id, work: () => Promise<Result>) => Promise<Result>;
}

export function useBusyItems<Id>(): BusyItems<Id> {
  const [ids, setIds] = useState<ReadonlySet<Id>>(new Set());
  const during = useCallback(async <Result>(id: Id, work: () => Promise<Result>) => {
    setIds((current) => new Set(current).add(id));
    try {
      return await work();
    } finally {
      setIds((current) => new Set([...current].filter((other) => other !== id)));
    }
  }, []);
  return { ids, during };
}
