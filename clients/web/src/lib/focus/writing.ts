// Where the user writes. Keys go where the focus is, and only the user moves it: events, replies and lists that have loaded ask
// `isWriting` before they do. A text whose field the application has removed does nothing until the user pauses, and outside
// of text fields a text presses no button.
import { pastedText } from '@/lib/terminal/text-paste.ts';
import { isTextField } from './text-field.ts';
import { beginsText, pastes, writes } from './typed-keys.ts';

/** Keys that follow each other within this time belong to the same text. */
const SAME_TEXT_MS = 1000;

/** Fields in which the user goes on after pressing a button with the mouse. Other fields save when they are left. */
const KEEPS_KEYS = '.xterm-helper-textarea, [data-prompt], [data-message-field]';

/** They hide what arrives in them, or appear by themselves when a session has ended. */
const CREDENTIALS = '[type=password], [autocomplete=username]';

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Fn']);
const DIALOG = '[role="dialog"], [role="alertdialog"]';
/** Here letters choose an entry, and Enter takes it. */
const FOUND_BY_TYPING = 'select, [role="menu"], [role="listbox"], [role="tree"], [role="combobox"]';

declare global {
  interface Window {
    /** What was pressed before the window's code had loaded, from `first-paint.js`. */
    firstKeys?: KeyboardEvent[] | undefined;
  }
}

/** The field that the user leaves for a place that they have just asked for. */
let left: Element | null = null;
/** The last thing that the user has done is typing in a text field. Enter ends a text. */
let isInText = false;
/** When the last key of a text was pressed; nothing after any other action. */
let typedAt: number | undefined;
/** The text that is being typed has lost its field. */
let isLost = false;
/** The last key that was let through outside of text fields. */
let letter: KeyboardEvent | undefined;
/** Where the key that is held was pressed. */
let pressedIn: EventTarget | null = null;
/**
 * What the user has typed since their last action for a field that is still to appear: outside of text fields, or after Enter
 * in a dialog that is about to close. Undefined once they write in a field.
 */
let early: { typed: string; dialog?: Element } | undefined;

/** Whether the user writes in the focused field, or uses a dialog or a menu. */
export function isWriting(): boolean {
  const focused = document.activeElement;
  if (focused?.closest(`${DIALOG}, [role="menu"]`)) return true;
  return isTextField(focused) && focused !== left;
}

/** Whether the user is in the middle of a text: they have done nothing else since its last key, not even pressed Enter. */
export const isTyping = () => isInText && isTextField(document.activeElement);

/** The user has asked for another place: it may take the focus from the field in which they were writing. */
export function endWriting(): void {
  left = document.activeElement;
  early ??= { typed: '' };
}

/** Call it when an element that had the focus has disappeared. The rest of a text that was being typed there does nothing. */
export function loseText(): void {
  if (!isInText) return;
  isLost = true;
  typedAt = performance.now();
  early = undefined;
}

/**
 * For a field that has just appeared where the user has chosen to write. Gives what they have typed for it already, with "\r"
 * for Enter; they go on in the field.
 */
export function takeEarlyText(field: Element): string {
  forgetShortcut();
  if (!early || early.dialog?.isConnected || field.matches(CREDENTIALS)) return '';
  const { typed } = early;
  early = undefined;
  return typed;
}

/** The terminal, prompt or message field that has the focus: it gets the keys again after a menu was used. */
export function fieldThatKeepsKeys(element: EventTarget | null = document.activeElement) {
  return element instanceof HTMLElement && element.matches(KEEPS_KEYS) ? element : undefined;
}

function withKey(typed: string, key: string): string {
  if (key === 'Backspace') return typed.slice(0, -1);
  if (key === 'Enter') return `${typed}\r`;
  return key.length === 1 ? typed + key : typed;
}

/** The user does something else than typing. What they type next may be for a field that this opens. */
function endText(): void {
  typedAt = undefined;
  isLost = false;
  isInText = false;
  early = { typed: '' };
}

/** Outside text fields, a letter that did something is a shortcut and began no text. */
function forgetShortcut(): void {
  if (letter?.defaultPrevented) endText();
  letter = undefined;
}

/** On a page of blocks, Enter moves the focus to the next of them. */
const controlOf = (target: EventTarget | null) =>
  (target instanceof Element && target.closest('[data-block-page]')) || target;

/** A held Enter or Space would press what has the focus by now, or send what stands there. */
function isHeldElsewhere({ key, repeat, target }: KeyboardEvent): boolean {
  if (!repeat) pressedIn = controlOf(target);
  return (key === 'Enter' || key === ' ') && pressedIn !== controlOf(target);
}

/** Typed, pasted or composed text. */
function noteText(target: Element | undefined, add: (typed: string) => string): void {
  if (isTextField(target) && target.closest(DIALOG) !== early?.dialog) early = undefined;
  if (early) early.typed = add(early.typed);
}

function noteKeyIn(field: Element, key: string): void {
  const dialog = field.closest(DIALOG);
  noteText(field, (typed) => withKey(typed, key));
  // While the dialog waits for the service, what follows the first Enter is a text of several lines.
  const isSent = early !== undefined && dialog?.querySelector('[aria-busy=true]');
  if (key === 'Enter' && !isSent) early = dialog ? { typed: '', dialog } : undefined;
  left = null;
  isInText = key !== 'Enter';
}

/** Whether a key acts where nothing takes text: letters may be shortcuts, but Space and Enter within a text press nothing. */
function actsOutside(event: KeyboardEvent, element: HTMLElement | undefined, goesOn: boolean): boolean {
  const isLetter = beginsText(event);
  const isOnControl = element !== undefined && element.tabIndex >= 0;
  if (!isLetter && !goesOn && (isOnControl || !early?.typed)) {
    endText();
    return true;
  }
  if (element?.closest(FOUND_BY_TYPING)) return true;
  noteText(element, (typed) => withKey(typed, event.key));
  if (!isLetter && goesOn) return false;
  letter = event;
  return true;
}

/** Whether the key acts. */
function isMeant(event: KeyboardEvent): boolean {
  const { key, timeStamp } = event;
  forgetShortcut();
  const goesOn = typedAt !== undefined && timeStamp - typedAt < SAME_TEXT_MS;
  isLost &&= goesOn;
  if (pastes(event)) return !isLost;
  if (!writes(event)) {
    endText();
    return true;
  }
  typedAt = timeStamp;
  if (isLost) return false;
  const target = event.target instanceof HTMLElement ? event.target : undefined;
  if (isTextField(target)) noteKeyIn(target, key);
  else if (!actsOutside(event, target, goesOn)) return false;
  // It has ended the text, or chosen what was found by typing.
  if (key === 'Enter') typedAt = undefined;
  return true;
}

function followKey(event: KeyboardEvent): void {
  if (MODIFIERS.has(event.key) || event.isComposing) return;
  if (!isHeldElsewhere(event) && isMeant(event)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** In the last phase of the event: some controls react only while its default action is not cancelled. */
function leaveKeys(event: MouseEvent): void {
  const isOnButton = event.target instanceof Element && event.target.closest('button, [type=radio]') !== null;
  if (isOnButton && fieldThatKeepsKeys()) event.preventDefault();
}

/** Call it before anything is drawn: other listeners must not get the keys that are cancelled here. */
export function followWriting(): void {
  endText();
  for (const event of window.firstKeys ?? []) followKey(event);
  window.firstKeys = undefined;
  const on = <Name extends keyof WindowEventMap>(
    name: Name,
    listener: (event: WindowEventMap[Name]) => void,
  ) => window.addEventListener(name, listener, { capture: true });
  on('keydown', followKey);
  on('paste', (event) => {
    const pasted = pastedText(event).replace(/\r\n?/g, '\n');
    noteText(event.target as Element, (typed) => typed + pasted);
  });
  // An input method doesn't tell by keys what it has written.
  on('compositionend', ({ target, data }) => noteText(target as Element, (typed) => typed + data));
  on('pointerdown', endText);
  // The focus has moved since, and a pane that got it became the active one.
  on('pointerup', () => {
    left = null;
  });
  // Users who come back from another window begin anew.
  window.addEventListener('blur', endText);
  window.addEventListener('mousedown', leaveKeys);
}
