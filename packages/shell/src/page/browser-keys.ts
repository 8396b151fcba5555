// Keys by which the browser would open windows and panels of its own, which have no place in an application.

import { type KeyPress, matchesAccelerator, parseAccelerator } from '../accelerators.ts';

const UNWANTED = [
  // The system's print dialog holds up all windows, since they share a thread; users press this for a command palette.
  ...['P', 'Shift+P', 'Alt+P'].map((keys) => `CmdOrCtrl+${keys}`),
  ...['N', 'T', 'O', 'S', 'U', 'J', 'D', 'L', 'K', 'E', 'G'].map((key) => `CmdOrCtrl+${key}`),
  ...['N', 'T', 'O', 'B', 'D', 'A', 'M', 'Delete', 'W'].map((key) => `CmdOrCtrl+Shift+${key}`),
  // Developer tools; but the first one copies in terminals, and users press it out of habit elsewhere too.
  ...['CmdOrCtrl+Shift+C', 'CmdOrCtrl+Shift+J'],
  ...['F1', 'F3', 'F6', 'F7', 'Ctrl+F4'],
];
/** A Mac needs them: Option writes characters and moves by words, and ⌘H hides the application. */
const UNWANTED_OFF_MAC = ['Ctrl+H', 'Alt+Home', 'Alt+Left', 'Alt+Right', 'Alt+D', 'Alt+E', 'Alt+F'];

const parsed = new Map<boolean, ReturnType<typeof parseAccelerator>[]>();

export function isUnwantedBrowserKey(press: KeyPress, isMac: boolean): boolean {
  const unwanted =
    parsed.get(isMac) ??
    [...UNWANTED, ...(isMac ? [] : UNWANTED_OFF_MAC)].map((keys) => parseAccelerator(keys, isMac));
  parsed.set(isMac, unwanted);
  return unwanted.some((accelerator) => matchesAccelerator(accelerator, press));
}
