// Focuses the first required field that is still empty, after a form was refused because of it.

/** Expects the required fields first in the form, or marked with `aria-required`. */
export function focusFirstEmpty(form: HTMLFormElement): void {
  const fields = form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement>(
    'input:not([type=radio], [type=checkbox], [type=file]), textarea, select',
  );
  const empty = [...fields].filter(({ value }) => value.trim() === '');
  (empty.find((field) => field.matches('[aria-required=true]')) ?? empty[0])?.focus();
}
