// For `onMouseDown` of what one presses in passing: the focus stays in the text or the terminal that one goes on typing
// into. Whoever gets there by keyboard presses it as any other.
import type { MouseEvent } from 'react';

export const keepFocus = (event: MouseEvent) => event.preventDefault();
