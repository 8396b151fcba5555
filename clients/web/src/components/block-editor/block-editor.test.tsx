// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { Editor } from '@tiptap/core';
import { undo } from '@tiptap/pm/history';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { IntlProvider } from '@/lib/i18n/translations.tsx';
import { ThemeProvider } from '@/theme/theme-provider.tsx';
import { BlockEditor } from './block-editor.tsx';

/**
 * The tests run the editor in a simulated page and drive it through link clicks, typed keys and
 * the tiptap editor attached to the textbox element. To play a colleague's change, a test keeps
 * the last text reported by `onChange` and renders again with an altered copy of it. `open` is
 * hoisted because vitest moves `vi.mock` above the imports.
 */
const open = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('@/lib/window/desktop-shell.ts', () => ({ open }));

beforeEach(() => {
  // jsdom has no `matchMedia`. An EventTarget accepts listeners, and its missing `matches` reads
  // as false.
  vi.stubGlobal('matchMedia', () => new EventTarget());
  // The editor's menus ask where the text stands.
  const place = { x: 0, y: 0, width: 0, height: 0, left: 0, right: 0, top: 0, bottom: 0 };
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue({ ...place, toJSON: () => place });
});
// `getByRole('textbox')` throws when it finds two, so no editor may remain from an earlier test.
afterEach(cleanup);

const editorWith = (text: string, onChange?: (text: string) => void) => (
  <ThemeProvider>
    <IntlProvider locale="en" messages={{}}>
      <BlockEditor initialContent={text} onChange={onChange} />
    </IntlProvider>
  </ThemeProvider>
);

it('opens web links in the browser, and lets the window follow none', async () => {
  await act(async () => render(editorWith('[web](https://a.example/x) [relative](docs/b.md)')));
  for (const name of ['web', 'relative']) {
    const link = screen.getByText(name);
    const middle = new MouseEvent('auxclick', { button: 1, bubbles: true, cancelable: true });
    // `fireEvent` returns false once a handler has called `preventDefault`: the relative link must
    // be cancelled too, though it opens nothing.
    expect([fireEvent.click(link), fireEvent(link, middle)]).toEqual([false, false]);
  }
  expect(open.mock.calls).toEqual([['https://a.example/x'], ['https://a.example/x']]);
});

/**
 * Offers each character to the `handleTextInput` handlers first, where menus can react to it, and
 * inserts it only if none took it. View and state are read again for each key because the last one
 * changed the document.
 */
function type(editor: Editor, text: string): void {
  for (const key of text) {
    const { view, state } = editor;
    const { from, to } = state.selection;
    const insert = () => state.tr.insertText(key);
    if (!view.someProp('handleTextInput', (take) => take(view, from, to, key, insert)))
      view.dispatch(insert());
  }
}

it('shows what a colleague writes once the user has typed a colon', async () => {
  let text = 'Tides';
  const { rerender } = await act(async () => render(editorWith(text, (changed) => (text = changed))));
  const { editor } = screen.getByRole('textbox') as unknown as { editor: Editor };
  await act(async () => {
    editor.commands.setTextSelection(editor.state.doc.content.size);
    type(editor, ' : at');
  });
  // The typed colon must not hold the change back as an open menu would: no menu is on the screen.
  await act(async () => rerender(editorWith(text.replace('Tides', 'All tides'))));
  expect(screen.getByRole('textbox').textContent).toBe('All tides : at');
});

it('takes back what the user has typed in a table, also after a colleague wrote above it', async () => {
  let text = 'Tides\n\n| at |\n| --- |\n| six |';
  const { rerender } = await act(async () => render(editorWith(text, (changed) => (text = changed))));
  const { editor } = screen.getByRole('textbox') as unknown as { editor: Editor };
  await act(async () => {
    editor.commands.setTextSelection(editor.state.doc.content.size);
    type(editor, '!');
  });
  await act(async () => rerender(editorWith(text.replace('Tides', 'All tides: '))));
  // The line and both cells are joined without separators: "All tides: ", "at", "six!". Undo may
  // then remove only the "!", not the colleague's words.
  expect(screen.getByRole('textbox').textContent).toBe('All tides: atsix!');
  await act(async () => undo(editor.state, editor.view.dispatch));
  expect(screen.getByRole('textbox').textContent).toBe('All tides: atsix');
});

it.each([
  ['/head', true],
  ['见/head', true],
  ['and/or', false],
  ['A / B', false],
  ['see /tmp', false],
  ['at 12:30', false],
])('after %j, a menu is open: %s', async (text, expected) => {
  await act(async () => render(editorWith('')));
  const { editor } = screen.getByRole('textbox') as unknown as { editor: Editor };
  await act(async () => type(editor, text));
  // Looks for the drawn menu, since `shown()` can be true without one.
  expect(document.querySelector('.bn-suggestion-menu, .bn-grid-suggestion-menu') !== null).toBe(expected);
});
