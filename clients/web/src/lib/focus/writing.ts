// Where the user writes. The focus moves by an action of the user alone: events, replies and lists that have loaded ask
// `isWriting` before they move it. And a text stays whole: what follows within a second belongs to the field in which the
// text began, so when that field is gone, the rest presses no button and ends up in no other field.
import { pastedText } from '@/lib/terminal/text-paste.ts';
import { isTextField } from './text-field.ts';

/** Keys that follow each other within this time belong to the same text. */
const SAME_TEXT_MS = 1000;
/** A text whose field is still to appear waits this long for it, since replies may take seconds. */
const EARLY_TEXT_MS = 10_000;

/** Fields in which the user goes on after pressing a button with the mouse. Other fields save when they are left. */
const KEEPS_KEYS = '.xterm-helper-textarea, [data-prompt], [data-message-field]';

/** They hide what arrives in them, or appear by themselves when a session has ended. */
const CREDENTIALS = '[type=password], [autocomplete=username]';

const MODIFIERS = new Set(['Shift', 'Control', 'Alt', 'AltGraph', 'Meta', 'CapsLock', 'NumLock', 'Fn']);
/** While one of these is held, the focus may move on from row to row. */
const MOVES = /^(Arrow|Page|Home$|End$|Tab$)/;
/** Here letters choose an entry, and Enter takes it. */
const FOUND_BY_TYPING = 'select, [role="menu"], [role="listbox"], [role="tree"]';
/** The place of a text that must not arrive anywhere. */
const NOWHERE = {};

interface Text {
  /** Where it began. */
  place: unknown;
  /** What the user had activated just before. */
  after: Node | undefined;
  /** When its last key was pressed. */
  at: number;
  /** What was typed since the last Enter. */
  typed: string;
}

declare global {
  interface Window {
    /** What was pressed before the window's code had loaded, from `first-paint.js`. */
    firstKeys?: KeyboardEvent[] | undefined;
  }
}

/**
 * When the user typed last, for the page that is loaded again after a crash while they type on: it lacks the keys in between,
 * and the field.
 */
const TYPED_AT = 'corvantile-typed-at';
let notedAt = 0;

/** The field that the user has chosen, or typed into, last. */
let writtenIn: Element | undefined;
/** The text that the user is typing. */
let text: Text | undefined;
/** The last letter that was let through. */
let letter: KeyboardEvent | undefined;
/** Where the key that is held was pressed. */
let held: { code: string; place: unknown } | undefined;
/** Whether the user's last action was a press of the mouse. */
let usesMouse = false;
/** The button that has the focus again after its dialog was closed with the mouse. */
let returnedTo: Element | undefined;
/** What the user has activated, if that was their last action; the document after a shortcut, and when they open the window. */
let activated: Node | undefined;

/**
 * The text fields of a page of blocks, or of a terminal that is being set up, are one place: typing moves from one to another. So
 * are fields in places of the same name, when one takes over from the other.
 */
function textPlaceOf(element: Element | null | undefined): unknown {
  if (!isTextField(element)) return undefined;
  const place = element.closest<HTMLElement>('[data-text-place], [data-block-page]');
  return place?.dataset.textPlace || place || element;
}

/** Whether the focused field is the one that the user has chosen or typed into, or they use a dialog or a menu. */
export function isWriting(): boolean {
  const focused = document.activeElement;
  if (focused?.closest('[role="dialog"], [role="alertdialog"], [role="menu"]')) return true;
  return focused !== null && focused === writtenIn;
}

/** The user has chosen to write elsewhere, in a field that isn't there yet: it may take the focus. */
export function endWriting(): void {
  writtenIn = undefined;
  text = undefined;
}

/**
 * Call it when an element that had the focus has disappeared. Unless the user has just used that element, they didn't expect
 * it to go, and the keys that they are pressing must do nothing elsewhere.
 */
export function loseKeysFor(removed: Node): void {
  if (activated && removed.contains(activated)) return;
  loseKeysSince(performance.now());
}

function loseKeysSince(at: number): void {
  text = { place: NOWHERE, after: undefined, at, typed: '' };
}

/**
 * Whether the text belongs to a field that is still to appear, for which the user has asked just before. It was typed outside
 * of text fields, or after Enter in a dialog that has closed since.
 */
function isEarly({ place, after, at }: Text, now: number): boolean {
  if (!after || now - at >= EARLY_TEXT_MS) return false;
  if (!(place instanceof Element)) return place === undefined;
  return !place.isConnected && place.closest('[role="dialog"]')?.contains(after) === true;
}

/** For a place that can't take text yet: what is being typed for it must not arrive later, nor its rest. */
export function loseEarlyText(): void {
  if (text && isEarly(text, performance.now())) text.place = NOWHERE;
}

/**
 * For a field that has just appeared where the user has chosen to write. Gives what they have typed for it already, with "\r"
 * for Enter; they go on in the field.
 */
export function takeEarlyText(field: Element): string {
  forgetShortcut();
  if (!text || !isEarly(text, performance.now()) || field.matches(CREDENTIALS)) return '';
  text.place = textPlaceOf(field);
  return text.typed;
}

/**
 * Call it when a closing dialog has returned the focus. Users who closed it with the mouse write on next: a space must not open
 * the dialog again.
 */
export function noteReturn(element: Element): void {
  if (usesMouse && element.matches('button')) returnedTo = element;
}

/** The terminal, prompt or message field that has the focus: it gets the keys again after a menu was used. */
export function fieldThatKeepsKeys(element: EventTarget | null = document.activeElement) {
  return element instanceof HTMLElement && element.matches(KEEPS_KEYS) ? element : undefined;
}

const EDITS = new Set(['Enter', 'Backspace', 'Dead', 'Process']);

/**
 * An input method takes the keys "Process". Alt and Control together are AltGr on some keyboards, and Option writes characters
 * on a Mac.
 */
function writes({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  if (EDITS.has(key)) return !ctrlKey && !metaKey && !altKey;
  return key.length === 1 && !metaKey && (!ctrlKey || altKey);
}

const isLetter = (event: KeyboardEvent) =>
  writes(event) && event.key !== 'Enter' && event.key !== ' ' && event.key !== 'Backspace';

const pastes = ({ key, ctrlKey, metaKey, shiftKey }: KeyboardEvent) =>
  key === 'Insert' ? shiftKey : key.toLowerCase() === 'v' && (ctrlKey || metaKey);

function withKey(typed: string, key: string): string {
  if (key === 'Backspace') return typed.slice(0, -1);
  if (key === 'Enter') return `${typed}\r`;
  return key.length === 1 ? typed + key : typed;
}

/** Whether a key that is held still acts where it was pressed. */
function isInPlace(event: KeyboardEvent): boolean {
  const { key, code, repeat, target } = event;
  // Outside text fields, the shortcut of a held letter goes on wherever the focus is.
  const place = textPlaceOf(target as Element) ?? (isLetter(event) ? undefined : target);
  if (!repeat) held = { code, place };
  return (held?.code === code && held.place === place) || MOVES.test(key);
}

/** The user does something else than typing. What they type next may be for a field that this opens. */
function endText(): void {
  text = undefined;
  activated = document;
}

/** Outside text fields, a letter that did something is a shortcut and began no text. */
function forgetShortcut(): void {
  if (text && text.place === undefined && letter?.defaultPrevented) endText();
  letter = undefined;
}

/** The text with which the user goes on in that place, also after a pause. */
function textBefore(place: unknown, now: number): Text | undefined {
  return text && (place ? text.place === place : isEarly(text, now)) ? text : undefined;
}

/** Not at every key, which has to be fast. */
function noteTyping(at: number): void {
  if (Math.abs(at - notedAt) < SAME_TEXT_MS / 2) return;
  notedAt = at;
  sessionStorage.setItem(TYPED_AT, String(performance.timeOrigin + at));
}

/** Whether the key acts where the user means it. */
function isMeant(event: KeyboardEvent): boolean {
  const { key, target, timeStamp } = event;
  const element = target instanceof Element ? target : undefined;
  const place = textPlaceOf(element);
  const begins = isLetter(event);
  const isUnasked = !place && element !== undefined && element === returnedTo;
  usesMouse = false;
  returnedTo = undefined;
  forgetShortcut();
  const before = textBefore(place, timeStamp);
  if (text && timeStamp - text.at >= SAME_TEXT_MS) text = undefined;
  if (pastes(event)) {
    const isMeantHere = !text || text === before;
    text = before ?? text;
    return isMeantHere;
  }
  if (!writes(event)) {
    endText();
    if (key === 'Tab') noteChosenField();
    return true;
  }
  const isFirst = text === undefined;
  // After a pause, Space and Enter press the button that has the focus.
  const goesOn = before?.typed && !(element instanceof HTMLElement && element.tabIndex >= 0);
  if (place || begins || isUnasked || goesOn)
    text ??= { after: activated, typed: '', ...before, place, at: timeStamp };
  if (text) {
    text.at = timeStamp;
    text.typed = withKey(text.typed, key);
    if (text.place !== place) return false;
    // Outside text fields the first letter may be a shortcut. The rest of a text does nothing there.
    if (!place && !(isFirst && begins) && !element?.closest(FOUND_BY_TYPING)) return false;
    activated = undefined;
  }
  if (place) writtenIn = element;
  if (key === 'Enter') {
    text = undefined;
    activated = element;
  }
  if (begins) letter = event;
  if (place) noteTyping(timeStamp);
  return true;
}

function followKey(event: KeyboardEvent): void {
  if (MODIFIERS.has(event.key)) return;
  // Also within a composition, which ends while Backspace is held.
  const isHere = isInPlace(event);
  if (event.isComposing && text) text.at = event.timeStamp;
  if (event.isComposing || (isHere && isMeant(event))) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** A letter has moved the focus to the field that it was typed into, or a text came without keys, as from a password manager. */
function followInput({ target }: Event): void {
  const field = target instanceof Element ? target : undefined;
  if (text?.place !== NOWHERE && text?.place !== textPlaceOf(field)) text = undefined;
  writtenIn = field;
}

/** Pasted text belongs to what the user types around it, also while its field is still to appear. */
function followPaste(event: ClipboardEvent): void {
  const place = textPlaceOf(event.target as Element);
  const at = performance.now();
  text = { after: activated, typed: '', ...textBefore(place, at), place, at };
  text.typed += pastedText(event).replace(/\r\n?/g, '\n');
}

/** An input method doesn't tell by keys what it has written. */
function followComposition({ target, data }: CompositionEvent): void {
  if (text && text.place === textPlaceOf(target as Element)) text.typed += data;
}

/** The browser moves the focus after the event. */
function noteChosenField(): void {
  setTimeout(() => {
    const focused = document.activeElement;
    writtenIn = isTextField(focused) ? focused : undefined;
  });
}

function followPress(): void {
  endText();
  usesMouse = true;
  returnedTo = undefined;
  noteChosenField();
}

/** In the last phase of the event: some controls react only while its default action is not cancelled. */
function leaveKeys(event: MouseEvent): void {
  const isOnButton = event.target instanceof Element && event.target.closest('button, [type=radio]') !== null;
  const hasSelection = document.getSelection()?.type === 'Range';
  if (isOnButton && !hasSelection && fieldThatKeepsKeys()) event.preventDefault();
}

/** Call it before anything is drawn: other listeners must not get the keys that are cancelled here. */
export function followWriting(): void {
  endText();
  if (performance.timeOrigin - Number(sessionStorage.getItem(TYPED_AT)) < 2 * SAME_TEXT_MS) loseKeysSince(0);
  for (const event of window.firstKeys ?? []) followKey(event);
  window.firstKeys = undefined;
  window.addEventListener('keydown', followKey, { capture: true });
  window.addEventListener('input', followInput, { capture: true });
  window.addEventListener('paste', followPaste, { capture: true });
  window.addEventListener('compositionend', followComposition, { capture: true });
  window.addEventListener('pointerdown', followPress, { capture: true });
  // Users who come back from another window begin anew.
  window.addEventListener('blur', endText);
  window.addEventListener('mousedown', leaveKeys);
  window.addEventListener(
    'click',
    ({ target }) => {
      activated = target instanceof Element && !isTextField(target) ? target : undefined;
    },
    { capture: true },
  );
}
