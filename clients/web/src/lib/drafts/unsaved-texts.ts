// What windows could not save yet of a text that saves itself, such as a description: one record for all of them, in which
// each window has an entry of its own. None removes what another could not save. The entry of a window that has gone, or
// that shows the text no more, belongs to the next one that shows it.
import { isJsonObject } from '@corvantile/state/messages/json-text.ts';
import { openWindows } from './open-windows.ts';
import type { BegunText } from './text-versions.ts';
import { keepUnsent, readUnsent, restored, storedPlaces } from './unsent-texts.ts';

export interface UnsavedText extends BegunText {
  id: string;
  text: string;
  /** The window that saves it. */
  window?: string | undefined;
}

const isBegun = (value: unknown): value is UnsavedText =>
  isJsonObject(value) && typeof value.text === 'string' && typeof value.base === 'string';

function readTexts(place: string): readonly UnsavedText[] {
  const stored = readUnsent<{ texts?: unknown }>(place);
  // Earlier versions kept one text for all windows.
  if (isBegun(stored)) {
    const unanswered = [stored.unanswered ?? []].flat();
    return [{ ...stored, unanswered, id: 'earlier', window: undefined }];
  }
  return Array.isArray(stored?.texts) ? stored.texts.filter(isBegun) : [];
}

/** Gives false when it could not be stored. */
function changeTexts(
  place: string,
  change: (texts: readonly UnsavedText[]) => readonly UnsavedText[],
): boolean {
  const texts = readTexts(place);
  const next = change(texts);
  if (next === texts) return true;
  return keepUnsent(place, next.length > 0 ? { texts: next } : undefined);
}

export function hasUnsavedText(place: string, id: string): boolean {
  return readTexts(place).some((text) => text.id === id);
}

/** In the place of the same one as it was before. Gives whether other windows can read it. */
export function keepUnsavedText(place: string, kept: UnsavedText): boolean {
  return changeTexts(place, (texts) => [...texts.filter(({ id }) => id !== kept.id), kept]);
}

export function forgetUnsavedText(place: string, id: string): void {
  changeTexts(place, (texts) =>
    texts.some((text) => text.id === id) ? texts.filter((text) => text.id !== id) : texts,
  );
}

/** Gives those that no window saves any more. From now on it is up to the caller to keep them. */
export function takeAbandonedTexts(place: string): readonly UnsavedText[] {
  const abandoned = readTexts(place).filter(({ window }) => window === undefined);
  if (abandoned.length > 0) changeTexts(place, (texts) => texts.filter(({ window }) => window !== undefined));
  return abandoned;
}

/** Windows may have ended without a word, as in a crash. */
async function releaseTextsOfClosedWindows(): Promise<void> {
  await restored;
  const open = await openWindows();
  for (const place of storedPlaces('refused-texts')) {
    changeTexts(place, (texts) =>
      texts.every(({ window }) => window === undefined || open.has(window))
        ? texts
        : texts.map((text) => (open.has(text.window ?? '') ? text : { ...text, window: undefined })),
    );
  }
}
releaseTextsOfClosedWindows().catch((error) => console.warn('Unsaved texts stay where they are:', error));
