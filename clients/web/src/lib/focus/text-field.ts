// Fields into which a text is typed. Other inputs, such as a checkbox, are pressed.
export const TEXT_FIELD =
  'textarea, input:not([type=checkbox], [type=radio], [type=button], [type=submit], [type=file], [type=range], [type=color])';

export const isTextField = (element: Element | null | undefined): element is HTMLElement =>
  element instanceof HTMLElement && (element.isContentEditable || element.matches(TEXT_FIELD));
