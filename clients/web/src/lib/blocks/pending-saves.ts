// Texts that somebody is typing: whoever holds one hands in here how to save it, in case the window goes away first.

const unsaved = new Set<() => void>();

/** Before the window or the organisation goes away. */
export function runPendingSaves(): void {
  for (const save of [...unsaved]) save();
}

export function addPendingSave(save: () => void): void {
  // The host takes no calls from a page that is gone, so this is saved before it goes.
  if (unsaved.size === 0) window.addEventListener('beforeunload', runPendingSaves);
  unsaved.add(save);
}

export function removePendingSave(save: () => void): void {
  unsaved.delete(save);
  if (unsaved.size === 0) window.removeEventListener('beforeunload', runPendingSaves);
}
