// A dialog's form is gone when its person closes it. When the session ends under it, when another window chooses another
// organisation, or when the person looks something up elsewhere, nobody has closed anything: what was typed is there again
// when the same person next opens that dialog there. It waits in this window's memory alone, since forms may hold secrets.

import { type Dispatch, type SetStateAction, useContext, useEffect, useRef, useState } from 'react';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { changedFields } from '@/lib/session/changed-fields.ts';
import { draftKeyOf, useDraftKey } from './draft-storage.ts';
import { ScreenContext } from './screen-context.tsx';

/** Only what was changed: everything else of a record may have been changed by others since. */
const interrupted = new Map<string, object>();

/**
 * Like `useState`, for the fields of one form. `name` says which dialog it is, and for which record.
 *
 * The first function is called when the service has accepted what was sent: whoever has left the dialog, or leaves it
 * then, doesn't find that once more and create it twice. It stands before the setter so that no form can overlook it.
 */
export function useInterruptedForm<Form extends object>(
  name: string,
  begin: () => Form,
): [Form, () => void, Dispatch<SetStateAction<Form>>] {
  const place = useDraftKey('open-forms', name);
  const screen = useContext(ScreenContext);
  const [start] = useState(begin);
  const [form, setForm] = useState<Form>(() => ({ ...start, ...interrupted.get(place) }));
  // A dialog that stays while the organisation changes belongs to the new one from then on.
  const shown = useRef({ place, form });
  shown.current = { place, form };
  const left = useRef<object>(undefined);
  const accepted = useRef<Form>(undefined);
  useEffect(() => {
    interrupted.delete(shown.current.place);
    return () => {
      const last = shown.current;
      const isClosed =
        !screen.isLeft &&
        useAuthStore.getState().isAuthenticated() &&
        draftKeyOf('open-forms', name) === last.place;
      if (isClosed || last.form === accepted.current) return;
      left.current = changedFields(start, last.form);
      interrupted.set(last.place, left.current);
    };
  }, [name, start, screen]);
  const forget = () => {
    // As it was when it was sent: the dialog may hold the next one by now.
    accepted.current = form;
    const { place } = shown.current;
    if (left.current && interrupted.get(place) === left.current) interrupted.delete(place);
  };
  return [form, forget, setForm];
}
