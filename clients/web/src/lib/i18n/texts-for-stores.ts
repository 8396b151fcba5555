// The window's texts for code outside of components: a store keeps some failures as a text that a screen shows as it is.
import type { MessageTree } from './message-text.ts';
import { createTranslator, type Translator } from './translations.tsx';

let translator = createTranslator({});

export function setTextsForStores(messages: MessageTree): void {
  translator = createTranslator(messages);
}

export const storeText = (...text: Parameters<Translator>): string => translator(...text);
