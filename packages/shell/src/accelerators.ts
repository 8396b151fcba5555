// Keys of menu items, written such as "CmdOrCtrl+Shift+N".

export interface KeyPress {
  readonly key: string;
  readonly code: string;
  readonly ctrlKey: boolean;
  readonly shiftKey: boolean;
  readonly altKey: boolean;
  readonly metaKey: boolean;
}

/**
 * `key` is in lower case, under the browser's name for it, as `pressedKeys` gives it; the flags
 * say exactly which modifiers must be held.
 */
export interface Accelerator {
  readonly key: string;
  readonly ctrl: boolean;
  readonly shift: boolean;
  readonly alt: boolean;
  readonly meta: boolean;
}

/**
 * From menu spellings in lower case to the browser's key names. Plus needs a word because +
 * separates the parts.
 */
const KEY_NAMES: Readonly<Record<string, string>> = {
  plus: '+',
  space: ' ',
  esc: 'escape',
  return: 'enter',
  up: 'arrowup',
  down: 'arrowdown',
  left: 'arrowleft',
  right: 'arrowright',
};

export function parseAccelerator(text: string, isMac: boolean): Accelerator {
  const parts = text.split('+').map((part) => part.trim().toLowerCase());
  const key = parts.pop() ?? '';
  const modifiers = new Set(parts);
  // Each known modifier is taken out of the set as it is read, so whatever remains is unknown.
  const either = modifiers.delete('cmdorctrl') || modifiers.delete('commandorcontrol');
  const accelerator = {
    key: KEY_NAMES[key] ?? key,
    ctrl: modifiers.delete('ctrl') || modifiers.delete('control') || (either && !isMac),
    shift: modifiers.delete('shift'),
    alt: modifiers.delete('alt') || modifiers.delete('option'),
    meta: modifiers.delete('cmd') || modifiers.delete('command') || (either && isMac),
  };
  // "Hyper+N" leaves `hyper` in the set; "Ctrl++" splits into `ctrl` and two empty parts, so its
  // key is empty. Both throw.
  if (key === '' || modifiers.size > 0)
    throw new Error(`"${text}" is no key combination that a menu can have.`);
  return accelerator;
}

export function matchesAccelerator(accelerator: Accelerator, press: KeyPress): boolean {
  // Modifiers must be equal, not just included: pressing Ctrl+Shift+N doesn't trigger Ctrl+N.
  return (
    press.ctrlKey === accelerator.ctrl &&
    press.shiftKey === accelerator.shift &&
    press.altKey === accelerator.alt &&
    press.metaKey === accelerator.meta &&
    pressedKeys(press).includes(accelerator.key)
  );
}

/** The key as the layout names it; for a letter that the layout lacks (Cyrillic, Greek), the key at its position. */
function pressedKeys({ key, code }: KeyPress): string[] {
  const named = key.toLowerCase();
  const isLatin = /^[\x20-\x7e]$/.test(named);
  // A Cyrillic `т` at KeyN goes on and counts as `n` too; a French `a` at KeyQ stays `a` alone.
  if (isLatin || !/^(Key[A-Z]|Digit\d)$/.test(code)) return [named];
  return [named, code.slice(-1).toLowerCase()];
}

/** The keys as a menu shows them. */
export function acceleratorText(text: string, isMac: boolean): string {
  const { key, ctrl, shift, alt, meta } = parseAccelerator(text, isMac);
  const names = isMac
    ? [ctrl && '⌃', alt && '⌥', shift && '⇧', meta && '⌘']
    : [ctrl && 'Ctrl', alt && 'Alt', shift && 'Shift', meta && 'Super'];
  // `arrowup` becomes Up and `f11` becomes F11; a space would be invisible, so it is spelled out.
  const keyText =
    key === ' ' ? 'Space' : key.replace(/^arrow/, '').replace(/^./, (first) => first.toUpperCase());
  return [...names.filter(Boolean), keyText].join(isMac ? '' : '+');
}
