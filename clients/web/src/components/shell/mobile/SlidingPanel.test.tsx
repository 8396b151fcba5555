// @vitest-environment jsdom
import { fireEvent, render, screen, waitFor } from '@testing-library/react';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { SlidingPanel } from './SlidingPanel.tsx';

/**
 * Wraps the panel with the state and the opening button that a real caller would have, so that the
 * test can follow the focus into the panel and back.
 */
function Example() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Menu
      </button>
      <SlidingPanel from="left" open={open} onOpenChange={setOpen} title="Navigation">
        <button type="button">Tickets</button>
      </SlidingPanel>
    </>
  );
}

it('takes the focus from the page behind it, and returns it when Escape closes the panel', async () => {
  render(<Example />);
  const menu = screen.getByText('Menu');
  // fireEvent.click doesn't move the focus as a user's click can, so the button gets it here.
  menu.focus();
  fireEvent.click(menu);
  const panel = await screen.findByRole('dialog');
  // The panel itself takes the focus, not the first button in it.
  await waitFor(() => expect(document.activeElement).toBe(panel));
  fireEvent.keyDown(panel, { key: 'Escape' });
  await waitFor(() => expect(document.activeElement).toBe(menu));
});
