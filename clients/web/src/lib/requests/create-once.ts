// The service may have created a record although its reply was lost. When the user sends the same form again, that record is
// taken: a second one would run a loop twice, for example.
import { sameRecord } from '@corvantile/state/records/same-record.ts';
import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { wasCreatedBefore } from './created-before.ts';

interface CreatedRecord {
  id: number;
  created_at?: string;
}

export interface Creation<Created> {
  /** Everything that the record is made from. */
  input: unknown;
  /** The records that the window has loaded. */
  known: readonly CreatedRecord[];
  create: () => Promise<Created>;
  /** Asks the service for a record that matches the input and is new. */
  find: (isNew: (record: CreatedRecord) => boolean) => Promise<Created | undefined>;
}

/** A function that creates records of one kind. */
export function creationsOf<Created>(): (creation: Creation<Created>) => Promise<Created> {
  let unanswered: { input: unknown; known: ReadonlySet<number>; sentAt: number } | undefined;
  return async ({ input, known, create, find }) => {
    const earlier = sameRecord(unanswered?.input, input) ? unanswered : undefined;
    const isNew = ({ id, created_at = '' }: CreatedRecord) =>
      earlier !== undefined && !earlier.known.has(id) && !wasCreatedBefore(created_at, earlier.sentAt);
    const sent = earlier ?? { input, known: new Set(known.map(({ id }) => id)), sentAt: Date.now() };
    const found = earlier && (await find(isNew));
    unanswered = undefined;
    if (found) return found;
    try {
      return await create();
    } catch (error) {
      if (isServiceAway(error)) unanswered = sent;
      throw error;
    }
  };
}
