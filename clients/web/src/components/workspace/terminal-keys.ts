// The keys of the panel over a narrow window's terminal, and what each sends.

/** Cursor keys in their normal form, whatever the program has asked for. */
export const KEYS = {
  TAB: '\t',
  ENTER: '\r',
  ESCAPE: '\x1b',
  CTRL_C: '\x03',
  CTRL_D: '\x04',
  CTRL_Z: '\x1a',
  UP: '\x1b[A',
  DOWN: '\x1b[B',
  RIGHT: '\x1b[C',
  LEFT: '\x1b[D',
  HOME: '\x1b[H',
  END: '\x1b[F',
  PAGE_UP: '\x1b[5~',
  PAGE_DOWN: '\x1b[6~',
} as const;

export interface Modifiers {
  ctrl: boolean;
  alt: boolean;
}

const LETTERS = 26;

/** The key as it is sent while modifiers are on. Control changes letters only. */
export function withModifiers(key: string, { ctrl, alt }: Modifiers): string {
  if (key.length !== 1) return key;
  const control = key.toUpperCase().charCodeAt(0) - 64;
  const typed = ctrl && control >= 1 && control <= LETTERS ? String.fromCharCode(control) : key;
  return alt ? KEYS.ESCAPE + typed : typed;
}
