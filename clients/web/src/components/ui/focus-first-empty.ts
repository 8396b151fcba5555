// A form that was refused for something missing takes the next key where it is missing.

/** Those that must be filled come first in `form`, or say so with `aria-required`. */
export function focusFirstEmpty(form: HTMLFormElement): void {
  const fields = form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(
    'input:not([type=radio], [type=checkbox], [type=file]), textarea',
  );
  const empty = [...fields].filter(({ value }) => value.trim() === '');
  (empty.find((field) => field.matches('[aria-required=true]')) ?? empty[0])?.focus();
}
