// The dialog of `askForText`.
import { type FormEvent, useId, useState } from 'react';
import { type AskedQuestion, useQuestion } from './ask-for-text.ts';
import { Button } from './Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from './Dialog.tsx';
import { FormField } from './FormField.tsx';
import { Input } from './Input.tsx';

/**
 * The dialog is open as long as a question is asked. Closing it without its buttons, such as with
 * Escape, answers `null`. The title is the key, so a question with another title gets a new
 * `Question`, and its field starts anew.
 */
export function TextPrompt() {
  const asked = useQuestion((state) => state.asked);
  return (
    <Dialog open={asked !== null} onOpenChange={() => asked?.answer(null)}>
      {asked && <Question key={asked.title} {...asked} />}
    </Dialog>
  );
}

function Question({ title, label, value = '', placeholder, confirmText = 'OK', answer }: AskedQuestion) {
  // `value` is only the start: a later change of it doesn't reach a mounted field.
  const [text, setText] = useState(value);
  const id = useId();
  const submit = (event: FormEvent) => {
    // Otherwise the browser would send the form and load the page anew. An emptied field answers
    // `''`, unlike the `null` of Cancel.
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
