// A dialog's form is gone when its person closes it. When the session ends under it, when another window chooses another
// organisation, or when the person looks something up elsewhere, nobody has closed anything: what was typed is there again
// when the same person next opens that dialog there. It waits in this window's memory alone, since forms may hold secrets.

import {
  type Dispatch,
  type SetStateAction,
  useCallback,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react';
import { useAuthStore } from '@/lib/session/auth-store.ts';
import { changedFields } from '@/lib/session/changed-fields.ts';
import { ScreenContext } from './left-screen.tsx';
import { unsentPlace, useUnsentPlace } from './unsent-texts.ts';

/** Only what was changed: everything else of a record may have been changed by others since. */
const interrupted = new Map<string, object>();

/**
 * Like `useState`, for the fields of one form. `name` says which dialog it is, and for which record. The last function is
 * for when the service has accepted them: who has left the dialog meanwhile doesn't find them there once more.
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
  useEffect(() => {
    interrupted.delete(shown.current.place);
    return () => {
      const last = shown.current;
      const isClosed =
        !screen.isLeft &&
        useAuthStore.getState().isAuthenticated() &&
        unsentPlace('open-forms', name) === last.place;
      if (isClosed) return;
      left.current = changedFields(start, last.form);
      interrupted.set(last.place, left.current);
    };
  }, [name, start, screen]);
  const forget = useCallback(() => {
    const { place } = shown.current;
    if (left.current && interrupted.get(place) === left.current) interrupted.delete(place);
  }, []);
  return [form, setForm, forget];
}
