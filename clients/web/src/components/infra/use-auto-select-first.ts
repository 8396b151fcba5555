// Chooses the first item of a section when the address names none.
import { useEffect } from 'react';

export function useAutoSelectFirst(
  firstId: number | undefined,
  idMissing: boolean,
  loading: boolean,
  fetched: boolean,
  onNavigate: (id: number) => void,
): void {
  useEffect(() => {
    if (idMissing && !loading && fetched && firstId !== undefined) onNavigate(firstId);
  }, [firstId, idMissing, loading, fetched, onNavigate]);
}
