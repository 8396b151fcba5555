// Stores texts that autosave could not save yet. The windows share one record for each text, in which every window has an
// entry of its own, so no window removes what another could not save. When a window has closed, or no longer shows the text,
// the next window that shows it takes over the entry.
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { draftsRestored, readStoredDraft, storeDraft, storedDraftKeys } from './draft-storage.ts';
import { openWindows } from './open-windows.ts';
import type { EditBase } from './text-versions.ts';

export interface UnsavedText extends EditBase {
  id: string;
  text: string;
  /** The window that goes on saving it. Undefined: the text is abandoned. */
  window?: string | undefined;
}

const isUnsavedText = (value: unknown): value is UnsavedText =>
  isJsonObject(value) && typeof value.text === 'string' && typeof value.base === 'string';

function readTexts(key: string): readonly UnsavedText[] {
  const stored = readStoredDraft<{ texts?: unknown }>(key);
  // Earlier versions stored one text for all windows.
  if (isUnsavedText(stored)) {
    const unanswered = [stored.unanswered ?? []].flat();
    return [{ ...stored, unanswered, id: 'earlier', window: undefined }];
  }
  return Array.isArray(stored?.texts) ? stored.texts.filter(isUnsavedText) : [];
}

function changeTexts(key: string, change: (texts: readonly UnsavedText[]) => readonly UnsavedText[]): void {
  const texts = readTexts(key);
  const next = change(texts);
  if (next !== texts) storeDraft(key, next.length > 0 ? { texts: next } : undefined);
}

export function hasUnsavedText(key: string, id: string): boolean {
  return readTexts(key).some((text) => text.id === id);
}

/** Replaces the entry with the same id. */
export function storeUnsavedText(key: string, unsaved: UnsavedText): void {
  changeTexts(key, (texts) => [...texts.filter(({ id }) => id !== unsaved.id), unsaved]);
}

export function removeUnsavedText(key: string, id: string): void {
  changeTexts(key, (texts) =>
    texts.some((text) => text.id === id) ? texts.filter((text) => text.id !== id) : texts,
  );
}

/** Removes the abandoned texts and returns them. The caller has to store them again until they are saved. */
export function takeAbandonedTexts(key: string): readonly UnsavedText[] {
  const abandoned = readTexts(key).filter(({ window }) => window === undefined);
  if (abandoned.length > 0) changeTexts(key, (texts) => texts.filter(({ window }) => window !== undefined));
  return abandoned;
}

/** After a crash the entries still name windows that are closed. */
async function abandonTextsOfClosedWindows(): Promise<void> {
  await draftsRestored;
  const open = await openWindows();
  for (const key of storedDraftKeys('refused-texts')) {
    changeTexts(key, (texts) =>
      texts.every(({ window }) => window === undefined || open.has(window))
        ? texts
        : texts.map((text) => (open.has(text.window ?? '') ? text : { ...text, window: undefined })),
    );
  }
}

function releaseTexts(): void {
  abandonTextsOfClosedWindows().catch((error) =>
    console.warn('Unsaved texts of closed windows could not be taken over:', error),
  );
}
releaseTexts();
// The page of another window may have crashed while this one stayed open.
window.addEventListener('focus', releaseTexts);
