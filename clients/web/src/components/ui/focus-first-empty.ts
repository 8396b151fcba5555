// Focuses the first required field that is still empty, after a form was refused because of it.

/** Expects the required fields first in the form. */
export function focusFirstEmpty(form: HTMLFormElement): void {
  const fields = form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(
    'input:not([type=radio], [type=checkbox], [type=file]), textarea',
  );
  [...fields].find(({ value }) => value.trim() === '')?.focus();
}
