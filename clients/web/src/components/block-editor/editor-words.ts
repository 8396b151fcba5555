// The rich-text editor's own texts (hints, menus and tooltips) in all languages of the user interface.

import { type Dictionary, de, en, es, fr, ja, ko, pt, zh } from '@blocknote/core/locales';
import type { Locale } from '@/lib/i18n/locales.ts';

export const editorWords: Readonly<Record<Locale, Dictionary>> = { en, de, es, fr, pt, ja, ko, zh };
