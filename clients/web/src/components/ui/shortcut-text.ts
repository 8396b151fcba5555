// Keyboard shortcuts in the notation of the platform: "mod+shift+k" is ⇧⌘K on macOS and Ctrl+Shift+K elsewhere.

import { isMac } from '@/lib/window/is-mac.ts';

const MAC_KEYS: Record<string, string> = {
  mod: '⌘',
  ctrl: '⌃',
  alt: '⌥',
  shift: '⇧',
  enter: '↩',
  escape: 'esc',
};
const OTHER_KEYS: Record<string, string> = {
  mod: 'Ctrl',
  ctrl: 'Ctrl',
  alt: 'Alt',
  shift: 'Shift',
  enter: 'Enter',
  escape: 'Esc',
};
/**
 * On macOS the modifiers follow this order, not that of the shortcut: "mod+alt+enter" becomes ⌥⌘↩.
 * Elsewhere the written order stays: Ctrl+Alt+Enter.
 */
const MAC_ORDER = ['ctrl', 'alt', 'shift', 'mod'];

export function shortcutText(shortcut: string, mac = isMac()): string {
  const keys = shortcut.split('+');
  // A key without an entry is shown in capitals, so "k" becomes K and "f5" becomes F5.
  const named = (key: string) => (mac ? MAC_KEYS : OTHER_KEYS)[key] ?? key.toUpperCase();
  if (!mac) return keys.map(named).join('+');
  const modifiers = MAC_ORDER.filter((key) => keys.includes(key));
  return [...modifiers, ...keys.filter((key) => !MAC_ORDER.includes(key))].map(named).join('');
}
