// Takes what the user types into a pane whose terminal isn't there yet, since its pod is starting or its code is loading. It
// waits for the pod, so that no command begins without its first characters.
import { type ClipboardEvent, type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import { fieldThatKeepsKeys, takeEarlyText } from '@/lib/focus/writing.ts';
import { pastedText } from '@/lib/terminal/text-paste.ts';
import { keepInput, takeInput } from '@/lib/terminal/waiting-input.ts';
import { mayTakeFocus } from '@/lib/workspace/may-take-focus.ts';

/** What a terminal sends for the keys that write no character. */
const SENT: Readonly<Record<string, string>> = { Enter: '\r', Tab: '\t', Backspace: '\x7f' };

export interface EarlyTerminalInputProps {
  podKey: string;
  /** False while the pod is loading: it may turn out to be an agent's, which has a prompt and no terminal. */
  isKnown: boolean;
  /** A new object each time the user chooses this pane to type into; undefined while another pane has the focus. */
  focusRequest: object | undefined;
}

export function EarlyTerminalInput({ podKey, isKnown, focusRequest }: EarlyTerminalInputProps) {
  const field = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    const { current } = field;
    if (!focusRequest || !mayTakeFocus(current)) return;
    // Outside of text fields, what is typed waits for the next one.
    if (!isKnown) fieldThatKeepsKeys()?.blur();
    if (!current) return;
    current.focus({ preventScroll: true });
    const typed = takeEarlyText(current);
    // Only pasted text has line ends of this kind; as keys they would run it.
    if (typed) keepInput(podKey, typed.includes('\n') ? { pasted: typed } : typed);
  }, [podKey, isKnown, focusRequest]);

  const keepTyped = ({ currentTarget }: { currentTarget: HTMLTextAreaElement }) => {
    // Keyboards on a screen may write Enter as text.
    if (currentTarget.value) keepInput(podKey, currentTarget.value.replaceAll('\n', '\r'));
    currentTarget.value = '';
  };
  const keepKey = (event: KeyboardEvent) => {
    const { key, ctrlKey, altKey, metaKey, nativeEvent } = event;
    if (nativeEvent.isComposing) return;
    // Nobody sees what waits: it is forgotten, as a shell forgets the line.
    if (ctrlKey && key === 'c') takeInput(podKey);
    const sent = ctrlKey || altKey || metaKey ? undefined : SENT[key];
    if (!sent) return;
    event.preventDefault();
    keepInput(podKey, sent);
  };
  const keepPasted = (event: ClipboardEvent) => {
    event.preventDefault();
    const pasted = pastedText(event.nativeEvent);
    if (pasted) keepInput(podKey, { pasted });
  };
  if (!isKnown) return null;
  return (
    <textarea
      ref={field}
      // The pane's content, for everything that moves the focus there.
      data-prompt
      aria-label="Terminal input"
      onInput={(event) => {
        if (!(event.nativeEvent as InputEvent).isComposing) keepTyped(event);
      }}
      onCompositionEnd={keepTyped}
      onKeyDown={keepKey}
      onPaste={keepPasted}
      className="sr-only"
    />
  );
}
