// @vitest-environment jsdom
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { matchingOptions } from './choice-options.ts';
import { LongList } from './LongList.tsx';
import { MultiSelect } from './MultiSelect.tsx';
import { OptionSelect } from './OptionSelect.tsx';
import { Popover, PopoverContent, PopoverTrigger } from './Popover.tsx';
import { SearchSelect } from './SearchSelect.tsx';

// Tests the choice fields, the popover and the long list as a user meets them, mostly by keyboard:
// keys are sent, then the focused element or the reported value is checked. The small components
// in between hold the state that a page would hold. Tests that render a `LongList` set simulated
// heights first; these are spies on shared prototypes, so they are restored after each test, or
// they would leak into the next.
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/**
 * "login" occurs in two texts but begins only the second, which tells the ranking apart from the
 * given order. The disabled option is still found by a search.
 */
const options = [
  { value: '1', text: 'fix/login' },
  { value: '2', text: 'login', detail: 'by Mara' },
  { value: '3', text: 'main', disabled: true },
  { value: '4', text: 'release' },
];

// "LOGIN" ignores case and puts 2 before 1, since the text of 2 starts with it. "mara login" finds
// 2 although its words stand in the other order and one of them is in the detail.
test.each([
  ['', ['1', '2', '3', '4']],
  ['LOGIN', ['2', '1']],
  ['mara login', ['2']],
  ['nothing', []],
])('"%s" finds %j', (query, values) => {
  expect(matchingOptions(options, query).map(({ value }) => value)).toEqual(values);
});

function BranchField() {
  const [value, setValue] = useState('');
  return <SearchSelect label="Branch" options={options} value={value} onChange={setValue} />;
}

function BranchesField({ onChange }: { onChange: (values: string[]) => void }) {
  // The initial value matches none of the options. It must still be shown as a tag and be
  // removable.
  const [values, setValues] = useState(['gone']);
  const change = (next: string[]) => {
    setValues(next);
    onChange(next);
  };
  return <MultiSelect label="Branches" options={options} values={values} onChange={change} />;
}

test('an option is found and chosen by keyboard, without submitting the surrounding form', async () => {
  const user = userEvent.setup();
  const onSubmit = vi.fn();
  render(
    <form onSubmit={onSubmit}>
      <BranchField />
    </form>,
  );
  await user.tab();
  // The first arrow key opens the list. The search then ranks "login" before "fix/login", so the
  // second arrow key moves on to "fix/login", which Enter takes.
  await user.keyboard('{ArrowDown}login{ArrowDown}{Enter}');
  const field = screen.getByRole('button', { name: 'Branch: fix/login' });
  expect(document.activeElement).toBe(field);
  expect(screen.queryByRole('listbox')).toBeNull();

  // A disabled option can't be chosen, and Escape changes nothing.
  await user.keyboard('{ArrowDown}main{Enter}{Escape}');
  expect(document.activeElement).toBe(field);
  expect(field.textContent).toBe('fix/login');
  // Enter was pressed twice within the form, once on an option and once on a disabled one. Neither
  // may submit it.
  expect(onSubmit).not.toHaveBeenCalled();
});

test('Escape closes the choice, and only then the popover around it', async () => {
  const user = userEvent.setup();
  render(
    <Popover>
      <PopoverTrigger>Filter</PopoverTrigger>
      <PopoverContent>
        <BranchField />
      </PopoverContent>
    </Popover>,
  );
  await user.click(screen.getByRole('button', { name: 'Filter' }));
  await user.click(screen.getByRole('button', { name: 'Branch' }));
  await user.keyboard('{Escape}');
  expect(screen.queryByRole('listbox')).toBeNull();
  // The focus has to be back on the field, inside the popover, before the next Escape is pressed.
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Branch' }));
  await user.keyboard('{Escape}');
  // The field is gone because the popover that contained it has closed.
  expect(screen.queryByRole('button', { name: 'Branch' })).toBeNull();
});

test('several options are chosen one after another, and removed by their tags', async () => {
  const user = userEvent.setup();
  const onChange = vi.fn();
  render(<BranchesField onChange={onChange} />);
  await user.click(screen.getByRole('button', { name: 'Branches' }));
  await user.click(screen.getByRole('option', { name: 'release' }));
  await user.click(screen.getByRole('option', { name: 'fix/login' }));
  // Values are in the order of choosing, not in that of the options, and the unknown one is kept.
  expect(onChange).toHaveBeenLastCalledWith(['gone', '4', '1']);
  await user.click(screen.getByRole('option', { name: 'release' }));
  // A second click on "release" takes out 4. With the list closed, Backspace removes the last
  // value, 1, so "gone" remains.
  await user.keyboard('{Escape}{Backspace}');
  expect(onChange).toHaveBeenLastCalledWith(['gone']);
  await user.click(screen.getByRole('button', { name: 'Remove gone' }));
  expect(onChange).toHaveBeenLastCalledWith([]);
});

/** The simulated page has no layout: gives lists and rows these heights. */
function giveHeights(list = 100, row = 100) {
  // The getters are replaced on the prototypes, so all elements report the same two heights,
  // whatever they contain.
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockReturnValue(row);
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(list);
}

test('arrow keys move through the rows of a list, but not out of a row’s text field', async () => {
  const user = userEvent.setup();
  giveHeights();
  render(
    <LongList
      letterKeys
      items={['a', 'b', 'c']}
      keyOf={(item) => item}
      rowHeight={30}
      row={(item) => (
        <>
          <button type="button">{item}</button>
          <input aria-label={`Name of ${item}`} />
        </>
      )}
    />,
  );
  await user.click(screen.getByRole('button', { name: 'a' }));
  // The arrow key goes from a to b, and with `letterKeys` the letter j goes one further, to c.
  await user.keyboard('{ArrowDown}j');
  expect(document.activeElement?.textContent).toBe('c');
  await user.keyboard('{Home}');
  expect(document.activeElement?.textContent).toBe('a');
  const field = screen.getByLabelText<HTMLInputElement>('Name of b');
  await user.click(field);
  await user.keyboard('jk{ArrowDown}');
  // Letters typed into the field are text, and the arrow key leaves the focus there too.
  expect(field.value).toBe('jk');
  expect(document.activeElement).toBe(field);
});

test('keys go on from a row with nothing to press, and a list without any such row is reached by Tab', async () => {
  // At 120 and 30 pixels, four rows fit into the list at once.
  giveHeights(120, 30);
  const items = Array.from({ length: 30 }, (_, index) => index);
  // Rows for which `mayRemove` is false consist of a paragraph, so they have nothing that could
  // take the focus.
  const list = (mayRemove: (item: number) => boolean) => (
    <div role="dialog">
      <LongList
        items={items}
        keyOf={(item) => item}
        rowHeight={30}
        row={(item) => (mayRemove(item) ? <button type="button">Remove {item}</button> : <p>{item}</p>)}
      />
    </div>
  );
  const { rerender } = render(list((item) => item % 3 === 0));
  await userEvent.tab();
  // Starting at row 0, the keys pass rows 1 and 2, which have no button, and arrive at 3.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
  expect(document.activeElement?.textContent).toBe('Remove 3');
  rerender(list(() => false));
  // The focused button has disappeared and no row offers another, so the focus goes to the element
  // around the list.
  await waitFor(() => expect(document.activeElement?.querySelector('[role=list]')).not.toBeNull());
  (document.activeElement as HTMLElement).blur();
  await userEvent.tab();
  expect(document.activeElement?.querySelector('[role=list]')).not.toBeNull();
});

test('Page Down passes what a long list shows, and its rows say where they stand', async () => {
  giveHeights(120, 30);
  const items = Array.from({ length: 100 }, (_, index) => `Row ${index + 1}`);
  const row = (item: string) => <button type="button">{item}</button>;
  render(<LongList items={items} keyOf={(item) => item} rowHeight={30} row={row} />);
  screen.getByRole('button', { name: 'Row 1' }).focus();
  // A page is three rows, one less than the four that fit: 1, 4, 7, then 8 by the arrow key, and
  // back to 5.
  await userEvent.keyboard('{PageDown}{PageDown}{ArrowDown}{PageUp}');
  const focused = document.activeElement;
  expect(focused?.textContent).toBe('Row 5');
  const { ariaPosInSet, ariaSetSize } = focused?.closest('[role=listitem]') ?? {};
  // The position counts from 1, and the size is that of the whole list, however many rows are
  // rendered.
  expect([ariaPosInSet, ariaSetSize]).toEqual(['5', '100']);
});

function Guests() {
  const [names, setNames] = useState(['Ada', 'Bo', 'Cy']);
  // Pressing a name removes the very button that has the focus, which the browser alone would then
  // drop.
  return names.map((name) => (
    <button key={name} type="button" onClick={() => setNames(names.filter((other) => other !== name))}>
      {name}
    </button>
  ));
}

test('a popover keeps the focus while its entries are removed by keyboard', async () => {
  const user = userEvent.setup();
  render(
    <Popover>
      <PopoverTrigger>Guests</PopoverTrigger>
      <PopoverContent>
        <Guests />
      </PopoverContent>
    </Popover>,
  );
  // Two Tabs inside the popover lead to Bo, and Enter removes it. The focus moves on to Cy, from
  // where Tab wraps around to Ada.
  await user.keyboard('{Tab}{Enter}{Tab}{Tab}{Enter}');
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Cy'));
  await user.keyboard('{Tab}');
  expect(document.activeElement?.textContent).toBe('Ada');
  await user.keyboard('{Escape}');
  expect(document.activeElement?.textContent).toBe('Guests');
});

test('a list takes the focus of a removed row, but not from elements elsewhere', async () => {
  giveHeights();
  const list = (items: string[]) => (
    <>
      <input aria-label="Elsewhere" />
      <LongList
        className="list"
        items={items}
        keyOf={(item) => item}
        rowHeight={30}
        row={(item) => <button type="button">{item}</button>}
      />
    </>
  );
  const { rerender, container } = render(list(['a', 'b', 'c']));
  // As a closing dialog does: the list isn't rendered in between.
  screen.getByRole('button', { name: 'b' }).focus();
  rerender(list(['a', 'c']));
  // The element with the list's class takes the focus itself, not a neighbouring row.
  await waitFor(() => expect(document.activeElement).toBe(container.querySelector('.list')));
  screen.getByRole('button', { name: 'a' }).focus();
  screen.getByLabelText('Elsewhere').focus();
  rerender(list(['c']));
  // Nothing is expected to happen, so there is no change to wait for. One turn of the timers gives
  // the list the time in which it could wrongly take the focus.
  await new Promise((resolve) => setTimeout(resolve));
  expect(document.activeElement).toBe(screen.getByLabelText('Elsewhere'));
});

// The space in "codex cli" belongs to the search and doesn't choose. A repeated letter steps
// through the names that begin with it: from Aider, "ccc" passes Claude Code and Codex CLI and
// ends at Cursor CLI.
test.each([
  ['cl', 'Claude Code'],
  ['codex cli', 'Codex CLI'],
  ['ccc', 'Cursor CLI'],
])('a drop-down goes to what "%s" begins', async (keys, chosen) => {
  const names = ['Aider', 'Claude Code', 'Codex CLI', 'Cursor CLI'];
  const onChange = vi.fn();
  const agents = names.map((name) => ({ value: name, text: name }));
  render(<OptionSelect label="Agent" options={agents} value="Aider" onChange={onChange} />);
  await userEvent.click(screen.getByRole('combobox', { name: 'Agent' }));
  await userEvent.keyboard(`${keys}{Enter}`);
  // Moving through the names reports nothing; the one call comes from Enter.
  expect(onChange).toHaveBeenCalledExactlyOnceWith(chosen);
});
