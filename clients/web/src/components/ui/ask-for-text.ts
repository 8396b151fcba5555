// Asks for one short text, such as an address or a name, in a small dialog:
//
//   const address = await askForText({ title: 'Address of the image', label: 'Address', value: block.url });
//   if (address !== null) …
//
// The page has to render one `<TextPrompt />`.

import { create } from 'zustand';

export interface TextQuestion {
  title: string;
  /** Shown above the field. */
  label: string;
  /** The initial text. */
  value?: string;
  placeholder?: string;
  confirmText?: string;
}

export interface AskedQuestion extends TextQuestion {
  answer: (text: string | null) => void;
}

export const useQuestion = create<{ asked: AskedQuestion | null }>()(() => ({ asked: null }));

/** Resolves to the text, which may be empty, or to null when the dialog is dismissed. */
export function askForText(question: TextQuestion): Promise<string | null> {
  // A question that is still open counts as dismissed: its caller must not wait for ever.
  useQuestion.getState().asked?.answer(null);
  return new Promise((resolve) => {
    const answer = (text: string | null) => {
      useQuestion.setState({ asked: null });
      resolve(text);
    };
    useQuestion.setState({ asked: { ...question, answer } });
  });
}
