// On a list, which items something is being done to just now: their buttons say so until the service has answered.
import { useCallback, useState } from 'react';

export interface BusyItems<Id> {
  ids: ReadonlySet<Id>;
  /** Gives what the work gives. */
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
