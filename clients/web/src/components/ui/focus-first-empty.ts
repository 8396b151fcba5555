// A form that was refused for something missing takes the next key where it is missing.

/** The fields that must be filled come first in `form`. */
export function focusFirstEmpty(form: HTMLFormElement): void {
  const fields = form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(
    'input:not([type=radio], [type=checkbox], [type=file]), textarea',
  );
  [...fields].find(({ value }) => value.trim() === '')?.focus();
}
