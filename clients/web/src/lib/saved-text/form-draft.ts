// The draft of a form in a dialog. Closing the dialog drops it. When the session ends, when another window chooses another
// organisation, or when the user goes to another screen, the dialog goes without having been closed: what was typed is there
// again when the same user next opens it. It waits in this window's memory alone, since forms may hold secrets.

import { useCallback, useContext, useEffect, useRef, useState } from 'react';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { changedFields } from '@/lib/session/changed-fields.ts';
import { ScreenContext } from './left-screen.tsx';
import { unsentPlace, useUnsentPlace } from './unsent-texts.ts';

/** Only what was changed: the rest of a record may have been changed by others since. */
const interrupted = new Map<string, object>();

export interface FormDraft<Values extends object> {
  values: Values;
  /** A function gets the values of that moment, for effects and for changes that come several at once. */
  change: (fields: Partial<Values> | ((current: Values) => Partial<Values>)) => void;
  /** What the user has changed, in comparison with the record as it is now. */
  changed: () => Partial<Values>;
  /** Begins anew, unless the user has typed on since this function was taken. */
  reset: () => void;
  /**
   * The service has accepted what stood in the form when this function was taken: a dialog that was left meanwhile doesn't
   * offer it again, so that nothing is created twice.
   */
  accept: () => void;
}

/**
 * `name` says which dialog it is, and for which record. Fields that the user has not touched follow `initial`; a function
 * gives values that stay as they were when the form began.
 */
export function useFormDraft<Values extends object>(
  name: string,
  initial: Values | (() => Values),
): FormDraft<Values> {
  const place = useUnsentPlace('open-forms', name);
  const screen = useContext(ScreenContext);
  const [begun] = useState(initial);
  const record = typeof initial === 'function' ? begun : initial;
  const [typed, setTyped] = useState<Partial<Values>>(() => ({ ...interrupted.get(place) }));
  const values = { ...record, ...typed };

  // A dialog that stays while the organisation changes belongs to the new one from then on.
  const latest = useRef({ place, record, typed });
  latest.current = { place, record, typed };
  const left = useRef<object>(undefined);
  const accepted = useRef<object>(undefined);
  useEffect(() => {
    interrupted.delete(latest.current.place);
    return () => {
      const last = latest.current;
      const isClosed =
        !screen.isLeft &&
        useAuthStore.getState().isAuthenticated() &&
        unsentPlace('open-forms', name) === last.place;
      if (isClosed || last.typed === accepted.current) return;
      left.current = changedFields(last.record, { ...last.record, ...last.typed });
      interrupted.set(last.place, left.current);
    };
  }, [name, screen]);

  const change = useCallback<FormDraft<Values>['change']>(
    (fields) =>
      setTyped((current) => ({
        ...current,
        ...(typeof fields === 'function' ? fields({ ...latest.current.record, ...current }) : fields),
      })),
    [],
  );

  return {
    values,
    change,
    changed: () => changedFields(record, values),
    reset: () => setTyped((current) => (current === typed ? {} : current)),
    accept() {
      accepted.current = typed;
      const { place } = latest.current;
      if (left.current && interrupted.get(place) === left.current) interrupted.delete(place);
    },
  };
}
