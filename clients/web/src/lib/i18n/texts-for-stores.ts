// The window's texts for code outside of components: stores keep some failures as text.
import type { MessageTree } from './message-text.ts';
import { createTranslator, type Translator } from './translations.tsx';

let translator = createTranslator({});

export function setTextsForStores(messages: MessageTree): void {
  translator = createTranslator(messages);
}

export const storeText = (...text: Parameters<Translator>): string => translator(...text);
