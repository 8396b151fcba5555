// Asks for one short text, such as an address or a name, in a small dialog:
//
//   const address = await askForText({ title: 'Address of the image', label: 'Address', value: block.url });
//   if (address !== null) …
//
// The page has to render one `<TextPrompt />`.

import { type FormEvent, useId, useState } from 'react';
import { create } from 'zustand';
import { Button } from './Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from './Dialog.tsx';
import { FormField } from './FormField.tsx';
import { Input } from './Input.tsx';

export interface TextQuestion {
  title: string;
  /** Shown above the field. */
  label: string;
  /** The initial text. */
  value?: string;
  placeholder?: string;
  confirmText?: string;
}

interface Asked extends TextQuestion {
  answer: (text: string | null) => void;
}

const useQuestion = create<{ asked: Asked | null }>()(() => ({ asked: null }));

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

export function TextPrompt() {
  const asked = useQuestion((state) => state.asked);
  return (
    <Dialog open={asked !== null} onOpenChange={() => asked?.answer(null)}>
      {asked && <Question key={asked.title} {...asked} />}
    </Dialog>
  );
}

function Question({ title, label, value = '', placeholder, confirmText = 'OK', answer }: Asked) {
  const [text, setText] = useState(value);
  const id = useId();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    answer(text);
  };
  return (
    <DialogContent title={title} className="max-w-sm" aria-describedby={undefined}>
      <form onSubmit={submit}>
        <DialogBody>
          <FormField label={label} htmlFor={id}>
            <Input
              id={id}
              value={text}
              placeholder={placeholder}
              onFocus={(event) => event.target.select()}
              onChange={(event) => setText(event.target.value)}
            />
          </FormField>
        </DialogBody>
        <DialogFooter>
          <Button type="button" variant="outline" onClick={() => answer(null)}>
            Cancel
          </Button>
          <Button type="submit">{confirmText}</Button>
        </DialogFooter>
      </form>
    </DialogContent>
  );
}
