// For `onMouseDown` of buttons that are clicked while the user types: the focus stays in the text or the terminal. The
// buttons can still be reached with the keyboard.
import type { MouseEvent } from 'react';

export const keepFocus = (event: MouseEvent) => event.preventDefault();
