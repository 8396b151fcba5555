// Asks for the address of a web page that a block is about.

import { toast } from 'sonner';
import { askForText, type TextQuestion } from '@/components/ui/text-prompt.tsx';
import { webAddress } from '@/lib/window/outside-address.ts';

/** The address as it was typed; nothing when there was none or the person changed their mind. */
export async function askForWebAddress(question: TextQuestion): Promise<string | undefined> {
  const typed = await askForText(question);
  if (!typed) return undefined;
  if (webAddress(typed)) return typed;
  toast.error('Only http(s) URLs are allowed.');
  // What was typed can be mended.
  return askForWebAddress({ ...question, value: typed });
}
