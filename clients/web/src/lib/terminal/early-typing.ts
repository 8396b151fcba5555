// The emulator takes a moment to load. What the user types into a pane meanwhile is collected in an invisible field, so that
// no command begins without its first characters.

export interface EarlyTyping {
  readonly hasFocus: boolean;
  /** Returns what was typed, as a terminal sends it, and removes the field. */
  end(): string;
}

export function collectEarlyTyping(container: HTMLElement): EarlyTyping {
  const field = document.createElement('textarea');
  field.className = 'sr-only';
  field.ariaLabel = 'Terminal input';
  // The pane's content, for everything that moves the focus there.
  field.dataset.prompt = '';
  field.addEventListener('keydown', (event) => {
    if (event.key !== 'Tab') return;
    event.preventDefault();
    field.setRangeText('\t', field.selectionStart, field.selectionEnd, 'end');
  });
  // A paste needs the emulator, which marks it for the program.
  field.addEventListener('paste', (event) => event.preventDefault());
  container.append(field);
  field.focus({ preventScroll: true });
  return {
    get hasFocus() {
      return document.activeElement === field;
    },
    end() {
      field.remove();
      return field.value.replaceAll('\n', '\r');
    },
  };
}
