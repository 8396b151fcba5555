// Saving from a form, on a page or in a dialog: one request at a time, and the reason why the last one failed. Dialogs that
// close after a success use it through `use-dialog-save.ts`.
import { isServiceAway } from '@corvantile/state/service-error/service-error.ts';
import { useRef, useState } from 'react';
import { type Turn, useLatestOnly } from '@/lib/requests/latest-only.ts';

export interface Save<Failure> {
  saving: boolean;
  failure: Failure | undefined;
  /** Shows another failure, such as a missing field, or removes it. */
  setFailure: (failure: Failure | undefined) => void;
  /**
   * Resolves with the result of `work`. After an error the form shows what `explain` returns. For both, `turn.newest()` says
   * whether the form is still open. Does nothing while the form is being saved. Pass `draftId` on to a request that creates
   * something: if its reply is lost and the user saves again, it is not created twice.
   */
  save: <Result>(
    work: (turn: Turn, draftId: string) => Promise<Result>,
    explain: (error: unknown, turn: Turn) => Failure | undefined | Promise<Failure | undefined>,
  ) => Promise<Result | undefined>;
  /** Call it on closing if the form stays mounted: a pending request must not change it when it is open again. */
  leave: () => void;
}

export function useSave<Failure = string>(): Save<Failure> {
  const requests = useLatestOnly();
  const [saving, setSaving] = useState(false);
  const [failure, setFailure] = useState<Failure>();
  /** A new one once the service has answered, or the form was closed. */
  const draftId = useRef<string>(undefined);

  const save: Save<Failure>['save'] = async (work, explain) => {
    if (saving) return undefined;
    const turn = requests.start();
    setSaving(true);
    setFailure(undefined);
    draftId.current ??= crypto.randomUUID();
    let isAnswered = true;
    try {
      return await work(turn, draftId.current);
    } catch (error) {
      isAnswered = !isServiceAway(error);
      const explained = await explain(error, turn);
      if (turn.newest()) setFailure(explained);
      return undefined;
    } finally {
      if (turn.newest()) {
        setSaving(false);
        if (isAnswered) draftId.current = undefined;
      }
    }
  };
  const leave = () => {
    requests.dropAll();
    draftId.current = undefined;
    setSaving(false);
    setFailure(undefined);
  };
  return { saving, failure, setFailure, save, leave };
}
