// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { useRef, useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { Button } from './Button.tsx';
import { Dialog, DialogContent } from './Dialog.tsx';
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './DropdownMenu.tsx';
import { ErrorState } from './ErrorState.tsx';
import { IconButton } from './IconButton.tsx';
import { NotLoaded } from './NotLoaded.tsx';
import { useKeptFocus } from './use-kept-focus.ts';

// Checks where the keyboard focus goes when the element that had it is disabled, removed or
// covered by a dialog. Small components play the situations: a failed load, a menu that opens a
// dialog, a row that is deleted, and a button that goes after its work. The tests focus an
// element, trigger the change and then compare `document.activeElement`. Some checks wait for the
// focus, while those for the prompt demand it at once.
afterEach(cleanup);

const button = (name: string) => screen.getByRole('button', { name });
/**
 * Repeats the check until it holds, because the focus may move only after a later render or a
 * timer.
 */
const hasFocus = (element: Element) => waitFor(() => expect(document.activeElement).toBe(element));

let show: (what: string) => void = () => {};
function Place({ Failure }: { Failure: typeof ErrorState | typeof NotLoaded }) {
  const [what, setWhat] = useState('failed');
  // Hands the setter to the test, which can then change the state from outside, as an answer from
  // a server would. `show` does nothing until `Place` has rendered.
  show = setWhat;
  if (what !== 'failed') return <p>{what}</p>;
  return <Failure onRetry={() => setWhat('loading')} />;
}

it.each([ErrorState, NotLoaded])(
  'keeps the focus in place of "Try again" meanwhile, and returns it to the button after another failure: %o',
  async (Failure) => {
    render(
      <section aria-label="Card">
        <Place Failure={Failure} />
      </section>,
    );
    // `fireEvent.click` only sends the event and moves no focus, so the button is focused by hand
    // first. The section has no `tabIndex` here, so it can take the focus only if it is made
    // focusable along the way.
    button('common.tryAgain').focus();
    fireEvent.click(button('common.tryAgain'));
    await hasFocus(screen.getByLabelText('Card'));
    show('failed');
    await hasFocus(await screen.findByRole('button', { name: 'common.tryAgain' }));
    fireEvent.click(button('common.tryAgain'));
    // This time no button comes back, so the focus has to stay on the section.
    show('loaded');
    await hasFocus(screen.getByLabelText('Card'));
  },
);

function Opened() {
  const [open, setOpen] = useState(true);
  return (
    <Dialog open={open} onOpenChange={setOpen}>
      <DialogContent title="Token">
        <IconButton label="Show" autoFocus>
          x
        </IconButton>
      </DialogContent>
    </Dialog>
  );
}

it('one Escape closes a dialog whose focused button shows its tooltip', async () => {
  render(<Opened />);
  await screen.findByRole('tooltip');
  // A single key press, sent to the focused button. If the tooltip used it up for itself, the
  // dialog would still be there.
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
});

function Prompt() {
  const [isAsking, setAsking] = useState(false);
  return (
    <>
      <textarea data-prompt="" />
      <DropdownMenu>
        <DropdownMenuTrigger>More</DropdownMenuTrigger>
        <DropdownMenuContent>
          <DropdownMenuItem onSelect={() => setAsking(true)}>Rename</DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <Dialog open={isAsking} onOpenChange={setAsking}>
        <DialogContent title="Rename">
          <input aria-label="Name" />
        </DialogContent>
      </Dialog>
    </>
  );
}

it('gives the keys back to a prompt in the moment in which its menu closes, or a dialog from that menu', async () => {
  render(<Prompt />);
  // The query finds one text box only because the dialog's input isn't on the page until the
  // dialog opens.
  const prompt = screen.getByRole('textbox');
  prompt.focus();
  const open = async () => {
    // The menu opens on the press of the main button, not on the click.
    fireEvent.pointerDown(button('More'), { button: 0 });
    return screen.findByRole('menuitem');
  };
  await open();
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
  // Checked without waiting: the focus must be back before the next key arrives, or that key would
  // miss the prompt.
  expect(document.activeElement).toBe(prompt);
  // Choosing "Rename" closes the menu and opens the dialog. Its Escape must lead back to the
  // prompt, not to the menu's trigger.
  fireEvent.click(await open());
  await hasFocus(await screen.findByLabelText('Name'));
  fireEvent.keyDown(document.activeElement!, { key: 'Escape' });
  expect(document.activeElement).toBe(prompt);
});

function Rows({ answerMs }: { answerMs: number }) {
  const [state, setState] = useState({ hasRow: true, isAsking: false, isDeleting: false });
  // With 0 the row and the dialog go in the same update. With 100 the dialog closes first over a
  // disabled "Delete" button, and the row follows when the timer ends.
  const remove = () => {
    const gone = { hasRow: false, isAsking: false, isDeleting: false };
    if (answerMs === 0) return setState(gone);
    setState({ hasRow: true, isAsking: false, isDeleting: true });
    setTimeout(() => setState(gone), answerMs);
  };
  const rows = useRef<HTMLDivElement>(null);
  const add = useRef<HTMLButtonElement>(null);
  // A function, because `add.current` is still null during the first render. It is read when the
  // focus needs a new place.
  useKeptFocus(rows, () => add.current);
  return (
    <>
      <div ref={rows}>
        {state.hasRow && (
          <button
            type="button"
            disabled={state.isDeleting}
            onClick={() => setState({ ...state, isAsking: true })}
          >
            Delete
          </button>
        )}
      </div>
      <button ref={add} type="button">
        Add
      </button>
      <Dialog open={state.isAsking}>
        <DialogContent title="Sure?">
          <button type="button" onClick={remove}>
            Yes
          </button>
        </DialogContent>
      </Dialog>
    </>
  );
}

it.each([
  ['before the dialog that asked', 0],
  ['after it, with a button that was busy', 100],
])('a row that goes %s leaves the keys beside it', async (_when, answerMs) => {
  render(<Rows answerMs={answerMs} />);
  button('Delete').focus();
  fireEvent.click(button('Delete'));
  fireEvent.click(await screen.findByRole('button', { name: 'Yes' }));
  await hasFocus(button('Add'));
});

function Once() {
  const [state, setState] = useState<'there' | 'working' | 'gone'>('there');
  const box = useRef<HTMLDivElement>(null);
  // Without a second argument there is no substitute to name. The box has `tabIndex={-1}`, so it
  // can take the focus itself.
  useKeptFocus(box);
  return (
    <section ref={box} tabIndex={-1} aria-label="Once">
      {state !== 'gone' && (
        <Button
          loading={state === 'working'}
          onClick={() => {
            setState('working');
            // The timer lets the loading button render before it is removed. Setting both states
            // at once would skip the busy step that this test is about.
            setTimeout(() => setState('gone'));
          }}
        >
          Unregister
        </Button>
      )}
    </section>
  );
}

it('a button that is removed after its work leaves the focus nearby', async () => {
  render(<Once />);
  button('Unregister').focus();
  fireEvent.click(button('Unregister'));
  // A browser removes the focus from disabled buttons. The simulated page doesn't, so the test does it.
  const pressed = button('Unregister') as HTMLButtonElement;
  // Enabled for a moment so that `blur()` takes effect. This changes only the element; the
  // component's state is still `working`.
  pressed.disabled = false;
  pressed.blur();
  await hasFocus(screen.getByLabelText('Once'));
});

it('a press beside a dialog closes it only while nothing was typed into its form', async () => {
  const onOpenChange = vi.fn();
  render(
    <Dialog open onOpenChange={onOpenChange}>
      <DialogContent title="New key">
        <form>
          <input aria-label="Name" />
        </form>
      </DialogContent>
    </Dialog>,
  );
  const pressBeside = async () => {
    // The dialog adds its listeners in the next task.
    await new Promise((resolve) => setTimeout(resolve));
    fireEvent.pointerDown(document.body);
    fireEvent.click(document.body);
  };
  await pressBeside();
  // The mock doesn't change `open`, so the dialog stays on the page for the second half of the
  // test.
  await waitFor(() => expect(onOpenChange).toHaveBeenCalledTimes(1));
  fireEvent.input(screen.getByLabelText('Name'), { target: { value: 'x' } });
  // Pressed twice, so that a dialog which held out only against the first press would fail too.
  // The count stays at the one call from before the typing.
  await pressBeside();
  await pressBeside();
  expect(onOpenChange).toHaveBeenCalledTimes(1);
});
