// A dialog's form is gone when its person closes it. When the session ends under it, when another window chooses another
// organisation, or when the person looks something up elsewhere, nobody has closed anything: what was typed is there again
// when the same person next opens that dialog there. It waits in this window's memory alone, since forms may hold secrets.

import { type Dispatch, type SetStateAction, useContext, useEffect, useRef, useState } from 'react';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { changedFields } from '@/lib/session/changed-fields.ts';
import { ScreenContext } from './left-screen.tsx';
import { unsentPlace, useUnsentPlace } from './unsent-texts.ts';

/** Only what was changed: everything else of a record may have been changed by others since. */
const interrupted = new Map<string, object>();

/**
 * Like `useState`, for the fields of one form. `name` says which dialog it is, and for which record. The last function is
 * for when the service has accepted them: whoever leaves the dialog, before or after that, doesn't find them there again.
 */
export function useInterruptedForm<Form extends object>(
  name: string,
  begin: () => Form,
): [Form, Dispatch<SetStateAction<Form>>, () => void] {
  const place = useUnsentPlace('open-forms', name);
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
        unsentPlace('open-forms', name) === last.place;
      if (isClosed || accepted.current === last.form) return;
      left.current = changedFields(start, last.form);
      interrupted.set(last.place, left.current);
    };
  }, [name, start, screen]);
  // As it was sent: a dialog that is there while it is closed may hold the next one by now.
  const forget = () => {
    const { place } = shown.current;
    accepted.current = form;
    if (left.current && interrupted.get(place) === left.current) interrupted.delete(place);
  };
  return [form, setForm, forget];
}
