// Autosave for a text that several people may edit: the user's changes are saved while they type. Gives the screen the text
// to show and, if it can't be saved, the reason.

import { useLayoutEffect, useMemo, useReducer } from 'react';
import { type AutosaveOptions, autosavedTextOf } from './autosaved-text.ts';
import { subscribeToDraft } from './draft-storage.ts';

export interface Autosave {
  /** The user's text until the service has it, then the text of the service. Never older than what the user has typed. */
  text: string;
  /** Takes a change. It is saved after a pause in typing, or when the screen closes. */
  write: (text: string) => void;
  /** Why the text is not saved. The screen shows it and offers `retry`. */
  failure: unknown;
  retry: () => void;
  /** Drops what is not saved yet, because the record is deleted. */
  discard: () => void;
}

/**
 * `key` identifies the text in the whole window, so it has to include the organisation. `stored` is the text that the service
 * has. The options are those of the first render with a key: a text is never saved with the `save` of another key.
 */
export function useAutosave(key: string, stored: string, options: AutosaveOptions): Autosave {
  const [, render] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the options belong to the key
  const autosaved = useMemo(() => autosavedTextOf(key, stored, options), [key]);
  const text = autosaved.show(stored);
  // Before the first paint, which already shows a text that was taken over.
  useLayoutEffect(() => {
    autosaved.attach(render);
    const unsubscribe = subscribeToDraft(autosaved.draftKey, () => autosaved.takeOverAbandoned());
    return () => {
      unsubscribe();
      autosaved.listener = undefined;
      autosaved.saver.flush();
    };
  }, [autosaved]);
  const actions = useMemo(
    () => ({
      write: (changed: string) => autosaved.write(changed),
      retry: () => autosaved.saver.flush(),
      discard: () => autosaved.discard(),
    }),
    [autosaved],
  );
  return { text, failure: autosaved.saver.failure, ...actions };
}
