// @vitest-environment jsdom
import { fireEvent, render, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { TypedLine } from './typed-inputs.tsx';

// Checks that a stored line end survives both a blur without typing and an edit elsewhere in the
// text.
it('keeps the lines of a text that is shown in one line', () => {
  const onChange = vi.fn();
  render(<TypedLine value={'Call the port\nAsk for berth 7'} onChange={onChange} />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  expect(field.value).toBe('Call the port Ask for berth 7');
  fireEvent.blur(field);
  expect(onChange).not.toHaveBeenCalled();
  // Only "7" becomes "17"; the space shown after "port" must be saved as the line end again.
  field.value = 'Call the port Ask for berth 17';
  fireEvent.input(field);
  fireEvent.blur(field);
  expect(onChange.mock.lastCall?.[0]).toBe('Call the port\nAsk for berth 17');
});
