// Texts that somebody is typing: whoever holds one hands in here how to save it, in case the window goes away first.

const unsaved = new Set<() => void>();

/** Before the window or the organisation goes away. */
export function saveUnsavedTexts(): void {
  for (const save of [...unsaved]) save();
}

export function isUnsaved(save: () => void): void {
  if (unsaved.size === 0) window.addEventListener('pagehide', saveUnsavedTexts);
  unsaved.add(save);
}

export function isSaved(save: () => void): void {
  unsaved.delete(save);
  if (unsaved.size === 0) window.removeEventListener('pagehide', saveUnsavedTexts);
}
