// Older versions named a text's owner without the service that knows them. What they have left is theirs at the service of
// today.

import { serviceAddress } from '@/lib/session/server-url.ts';

const OLDER = /^(corvantile\.[a-z-]+:)(\d+:.*)$/s;

export function renameOlderPlaces(storage: Storage): void {
  for (const place of Object.keys(storage)) {
    const [, kind, rest] = OLDER.exec(place) ?? [];
    if (!kind) continue;
    storage.setItem(`${kind}${serviceAddress('')} ${rest}`, storage.getItem(place)!);
    storage.removeItem(place);
  }
}
