// Asks the user for the address of a web page.

import { toast } from 'sonner';
import { askForText, type TextQuestion } from '@/components/ui/ask-for-text.ts';
import { webAddress } from '@/lib/window/outside-address.ts';

/** The address as it was typed; undefined when the user cancelled. */
export async function askForWebAddress(question: TextQuestion): Promise<string | undefined> {
  const typed = await askForText(question);
  if (!typed) return undefined;
  if (webAddress(typed)) return typed;
  toast.error('Only http(s) URLs are allowed.');
  // Asks again with the rejected text, so that the user can correct it.
  return askForWebAddress({ ...question, value: typed });
}
