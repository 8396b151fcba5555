// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { AgentStatusBadge } from './AgentStatusBadge.tsx';
import { Button } from './Button.tsx';
import { Markdown } from './Markdown.tsx';
import { placeUnder } from './popover-position.ts';
import { RewrittenInput } from './RewrittenInput.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from './Select.tsx';
import { shortcutText } from './shortcut-text.ts';
import { Tabs, TabsContent, TabsList, TabsTrigger } from './Tabs.tsx';

// Tries out the small controls one by one: what they show, what they report, and where the caret
// or the focus ends. Most tests render a control and read the page, while `placeUnder` and
// `shortcutText` are called directly with plain values. After each test the page is emptied and
// stubbed globals are put back, so that the `desktopApi` of one test doesn't reach the next.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
});

test('a loading button keeps its label and takes no clicks', () => {
  render(<Button loading>Save</Button>);
  expect(screen.getByRole('button', { name: 'Save' })).toHaveProperty('disabled', true);
});

test.each([{ loading: true }, { disabled: true }])(
  'a button gets the focus back that it lost while it was %o',
  (busy) => {
    // `rerender` updates the same element, so `button` stays valid for the comparison at the end.
    const { rerender } = render(<Button>Sync</Button>);
    const button = screen.getByRole('button');
    button.focus();
    rerender(<Button {...busy}>Sync</Button>);
    // A browser removes the focus from disabled elements; the simulated page doesn't.
    const elsewhere = document.body.appendChild(document.createElement('input'));
    // Removing the focused input leaves the focus on the body, which is where a disabled button
    // would have left it. The button must then take it back by itself when it is enabled again.
    elsewhere.focus();
    elsewhere.remove();
    expect(document.activeElement).toBe(document.body);
    rerender(<Button>Sync</Button>);
    expect(document.activeElement).toBe(button);
  },
);

test('a select shows its value, and works by mouse and by keyboard', async () => {
  const chosen = vi.fn();
  render(
    <Select onValueChange={chosen}>
      <SelectTrigger>
        <SelectValue placeholder="Choose" />
      </SelectTrigger>
      <SelectContent>
        <SelectItem value="autopilot">Drives itself</SelectItem>
        <SelectItem value="off" disabled>
          Off
        </SelectItem>
        <SelectItem value="manual">By hand</SelectItem>
      </SelectContent>
    </Select>,
  );
  const trigger = screen.getByRole('combobox');
  expect(trigger.textContent).toBe('Choose');
  await userEvent.click(trigger);
  await userEvent.click(screen.getByRole('option', { name: 'Drives itself' }));
  // The trigger shows the item's value, `autopilot`, and not its text, "Drives itself".
  expect(trigger.textContent).toBe('autopilot');

  // These keys end at `manual`, although the disabled `off` stands between it and `autopilot`.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(trigger.textContent).toBe('manual');

  // A second click on the trigger closes the list, and so does Escape. Neither counts as a choice,
  // so `chosen` has just its two earlier calls at the end.
  await userEvent.click(trigger);
  await userEvent.click(trigger);
  expect(screen.queryByRole('listbox')).toBeNull();
  await userEvent.click(trigger);
  await userEvent.keyboard('{Escape}');
  expect(screen.queryByRole('listbox')).toBeNull();
  expect(chosen.mock.calls).toEqual([['autopilot'], ['manual']]);
});

function AddressField() {
  const [address, setAddress] = useState('acme-team');
  // Each run of characters other than a to z becomes a single hyphen, so `acme -team` turns into
  // `acme-team`. The text can thus get shorter than what was typed, which makes the caret's place
  // worth testing.
  const rewrite = (text: string) => text.toLowerCase().replace(/[^a-z]+/g, '-');
  return <RewrittenInput value={address} onValueChange={setAddress} rewrite={rewrite} />;
}

test('a field that rewrites its text keeps the caret in place', async () => {
  render(<AddressField />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  // Typing starts behind `acme`. The first space merges with the hyphen, and the caret must then
  // stand behind that hyphen at 5, so that the letters give `acme-labsteam`. The last space makes
  // the second hyphen. A caret that jumped to the end would put the letters behind `team`.
  await userEvent.type(field, ' Labs ', { initialSelectionStart: 4, initialSelectionEnd: 4 });
  expect(field.value).toBe('acme-labs-team');
});

test('a field that rewrites its text does so after a composition', () => {
  render(<AddressField />);
  const field = screen.getByRole<HTMLInputElement>('textbox');
  fireEvent.compositionStart(field);
  // While a composition runs, the raw text must stay: rewriting now would turn `acme-team Ö` into
  // `acme-team-` and take away the letter being composed. Only `compositionEnd` leads to the
  // rewritten `acme-team-oe`.
  fireEvent.input(field, { target: { value: 'acme-team Ö' }, isComposing: true });
  expect(field.value).toBe('acme-team Ö');
  fireEvent.input(field, { target: { value: 'acme-team OE' }, isComposing: true });
  fireEvent.compositionEnd(field);
  expect(field.value).toBe('acme-team-oe');
});

test('tabs without a first value show no panel until one is chosen', async () => {
  const chosen = vi.fn();
  render(
    <Tabs onValueChange={chosen}>
      <TabsList>
        <TabsTrigger value="a">A</TabsTrigger>
      </TabsList>
      <TabsContent value="a">Panel</TabsContent>
    </Tabs>,
  );
  expect(screen.queryByRole('tabpanel')).toBeNull();
  await userEvent.click(screen.getByRole('tab'));
  // The second click hits the tab that is already chosen. The panel stays, and the handler is
  // called again, hence two calls.
  await userEvent.click(screen.getByRole('tab'));
  screen.getByText('Panel');
  expect(chosen).toHaveBeenCalledTimes(2);
});

// The pod's status goes first: a terminated pod shows no text, whatever its agent does. For a
// running pod, the unfamiliar `dreaming` reads as "Idle".
test.each([
  ['running', 'waiting', 'Waiting for Input'],
  ['running', 'dreaming', 'Idle'],
  ['terminated', 'executing', ''],
])('a %s pod whose agent is %s reads "%s"', (podStatus, agentStatus, text) => {
  const { container } = render(<AgentStatusBadge podStatus={podStatus} agentStatus={agentStatus} />);
  expect(container.textContent).toBe(text);
});

// The trigger is 100 wide, the popover 200 and the window 1000. Centred at 300, the popover starts
// at 300 + 50 - 100 = 250. Aligned to the end of a trigger at 100 it would start at 0 and is moved
// to 8. At 950 it would leave the window and is moved to 1000 - 200 - 8 = 792. The top is 40 + 4 =
// 44.
test.each([
  ['start', 300, 300],
  ['center', 300, 250],
  ['end', 100, 8],
  ['start', 950, 792],
] as const)('a popover aligned to the %s of a trigger at %i stands at %i', (align, left, expected) => {
  const trigger = { left, right: left + 100, bottom: 40 };
  expect(placeUnder(trigger, 200, 1000, { align, sideOffset: 4 })).toEqual({ left: expected, top: 44 });
});

test('Markdown draws no HTML, no foreign addresses, and marks mentions outside of code', () => {
  const text =
    '<img src=x onerror=alert(1)> [a](javascript:alert(1)) [b](https://example.com) hi @mara.k! `@code`';
  const { container } = render(<Markdown content={text} highlightMentions />);
  // The `<img>` stays text and the `javascript:` address gives no link. The mention ends before
  // the exclamation mark, and the one in backticks isn't marked.
  expect(container.querySelector('img')).toBeNull();
  expect([...container.querySelectorAll('a')].map((link) => link.getAttribute('href'))).toEqual([
    'https://example.com/',
  ]);
  expect([...container.querySelectorAll('span')].map((mention) => mention.textContent)).toEqual(['@mara.k']);
});

test('Markdown keeps the line end of a hard break, and the space behind a checkbox', () => {
  // Two spaces before a line end make a hard break. Its line end has to survive in the text, and
  // so does the space before "three", while the checkbox itself adds no text.
  const { container } = render(<Markdown content={'one  \ntwo\n\n- [ ] three'} />);
  expect(container.textContent).toBe('one\ntwo three');
});

test('Markdown loads pictures from the service’s own store, and links to any other', () => {
  // `apiUrl` decides which pictures count as the service's own. A picture from another host
  // becomes a link that carries its alternative text.
  vi.stubGlobal('desktopApi', { apiUrl: 'https://service.test' });
  const text = '![own](https://service.test/files/a.png) ![other](https://a.test/?reader=1)';
  const { container } = render(<Markdown content={text} />);
  expect([...container.querySelectorAll('img')].map((picture) => picture.alt)).toEqual(['own']);
  expect([...container.querySelectorAll('a')].map((link) => link.textContent)).toEqual(['other']);
});

test('Markdown of a program loads no picture, and links to it', () => {
  const text =
    '![chart](https://a.test/?q=secret) [![badge](https://b.test/b.svg)](https://c.test/) ![](https://d.test/)';
  // A picture inside a link gives no second link: "badge" leads to the outer address. A picture
  // without alternative text is named by its address, so that its link isn't empty.
  const { container } = render(<Markdown content={text} picturesAsLinks />);
  expect(container.querySelector('img')).toBeNull();
  expect([...container.querySelectorAll('a')].map((link) => [link.textContent, link.href])).toEqual([
    ['chart', 'https://a.test/?q=secret'],
    ['badge', 'https://c.test/'],
    ['https://d.test/', 'https://d.test/'],
  ]);
});

test('shortcuts read as on the platform', () => {
  // With `true` the keys become symbols without plus signs, and shift comes before command
  // although `mod` is written first. With `false` they keep the written order.
  expect([shortcutText('mod+shift+k', true), shortcutText('mod+shift+k', false)]).toEqual([
    '⇧⌘K',
    'Ctrl+Shift+K',
  ]);
});
