// The permission modes that an agent may be put into.
import type { Translator } from '@/lib/i18n/translations.tsx';

/** For an agent that hasn't said which modes it knows. */
export const FALLBACK_MODES: readonly string[] = ['bypassPermissions', 'acceptEdits', 'default', 'dontAsk'];

export function offeredModes(supported: readonly string[]): readonly string[] {
  return supported.length > 0 ? supported : FALLBACK_MODES;
}

/** `t` reads the texts of modes. A mode without a text is shown by its name. */
export function modeTexts(t: Translator, mode: string): { label: string; description: string } {
  const text = (part: string, otherwise: string) =>
    t.has(`${mode}.${part}`) ? t(`${mode}.${part}`) : otherwise;
  return { label: text('label', mode), description: text('desc', '') };
}
