// A dialog's form is gone when its person closes it. When the session ends under it, or another window goes to another
// organisation, nobody has closed anything: what was typed is there again when the same person next opens that dialog.
// It waits in this window's memory alone, since forms may hold secrets.

import { type Dispatch, type SetStateAction, useEffect, useRef, useState } from 'react';
import { changedFields } from '@/lib/session/changed-fields.ts';
import { unsentPlace } from './unsent-texts.ts';

/** Only what was changed: everything else of a record may have been changed by others since. */
const interrupted = new Map<string, object>();

/** Like `useState`, for the fields of one form. `name` says which dialog it is, and for which record. */
export function useInterruptedForm<Form extends object>(
  name: string,
  begin: () => Form,
): [Form, Dispatch<SetStateAction<Form>>] {
  const [place] = useState(() => unsentPlace('open-forms', name));
  const [start] = useState(begin);
  const [form, setForm] = useState<Form>(() => ({ ...start, ...interrupted.get(place) }));
  const latest = useRef(form);
  latest.current = form;
  useEffect(
    () => () => {
      if (unsentPlace('open-forms', name) === place) interrupted.delete(place);
      else interrupted.set(place, changedFields(start, latest.current));
    },
    [place, name, start],
  );
  return [form, setForm];
}
