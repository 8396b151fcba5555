// Saves of texts that the user is still typing. They run before the window closes, if the autosave hasn't run by then.

const unsaved = new Set<() => void>();

/** Also called before a change of organisation. */
export function runPendingSaves(): void {
  for (const save of [...unsaved]) save();
}

export function addPendingSave(save: () => void): void {
  // A closed page can't call the host any more, so `unload` would be too late.
  if (unsaved.size === 0) window.addEventListener('beforeunload', runPendingSaves);
  unsaved.add(save);
}

export function removePendingSave(save: () => void): void {
  unsaved.delete(save);
  if (unsaved.size === 0) window.removeEventListener('beforeunload', runPendingSaves);
}
