// For lists that may be long: what comes into view is drawn at once, the rest right behind it, in pauses of everything
// else.
import { startTransition, useEffect, useState } from 'react';

/** More rows than a side panel shows at first. */
const AT_ONCE = 30;

export function useRestLater<Item>(items: readonly Item[]): readonly Item[] {
  const [all, setAll] = useState(false);
  useEffect(() => startTransition(() => setAll(true)), []);
  return all ? items : items.slice(0, AT_ONCE);
}
