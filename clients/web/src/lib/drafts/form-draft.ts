// The draft of a form in a dialog. Closing the dialog discards it. If the dialog goes away because the session ends, another
// window changes the organisation, or the user goes to another screen, the draft is there again when the same user next opens
// the dialog. Drafts of forms are kept in this window's memory only, since they may contain secrets.

import { useCallback, useContext, useEffect, useRef, useState } from 'react';
import { changedFields } from '@/lib/requests/changed-fields.ts';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { draftKeyOf, useDraftKey } from './draft-storage.ts';
import { ScreenContext } from './screen-context.tsx';

/** By draft key, the fields that the user had changed. Other users may have changed the rest of the record since. */
const interrupted = new Map<string, object>();

export interface FormDraft<Values extends object> {
  values: Values;
  /** A function gets the current values, for effects and for several changes in a row. */
  change: (fields: Partial<Values> | ((current: Values) => Partial<Values>)) => void;
  /** The fields that differ from the record as it is now. */
  changed: () => Partial<Values>;
  /** Takes back all changes, unless the user has typed since the render that this function comes from. */
  reset: () => void;
  /**
   * To be called when the service has accepted the values of the render that this function comes from. If the user has left
   * the dialog meanwhile, its draft is discarded, so that nothing is created twice.
   */
  accept: () => void;
}

/**
 * `name` identifies the dialog and the record. Fields that the user has not changed follow `initial`, unless it is a function:
 * that is called once, when the dialog opens. `isOpen` is for dialogs that stay mounted while they are closed: their draft
 * lasts until the user leaves the screen.
 */
export function useFormDraft<Values extends object>(
  name: string,
  initial: Values | (() => Values),
  isOpen = true,
): FormDraft<Values> {
  const key = useDraftKey('open-forms', name);
  const screen = useContext(ScreenContext);
  const [begun] = useState(initial);
  const record = typeof initial === 'function' ? begun : initial;
  const [typed, setTyped] = useState<Partial<Values>>(() => ({ ...interrupted.get(key) }));
  const values = { ...record, ...typed };

  // If the dialog stays open while the organisation changes, it belongs to the new organisation from then on.
  const latest = useRef({ key, record, typed, isOpen });
  latest.current = { key, record, typed, isOpen };
  const left = useRef<object>(undefined);
  const accepted = useRef<object>(undefined);
  useEffect(() => {
    interrupted.delete(latest.current.key);
    return () => {
      const last = latest.current;
      const isClosed =
        !last.isOpen ||
        (!screen.isLeft &&
          useAuthStore.getState().isAuthenticated() &&
          draftKeyOf('open-forms', name) === last.key);
      if (isClosed || last.typed === accepted.current) return;
      left.current = changedFields(last.record, { ...last.record, ...last.typed });
      interrupted.set(last.key, left.current);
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
      const { key } = latest.current;
      if (left.current && interrupted.get(key) === left.current) interrupted.delete(key);
    },
  };
}
