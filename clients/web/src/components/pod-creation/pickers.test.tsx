// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import type { ConfigField } from '@/lib/agents/agent-client.ts';
import { IntlProvider, useTranslations } from '@/lib/i18n/translations.tsx';
import ide from '@/messages/en/ide.json' with { type: 'json' };
import { ConfigForm } from './ConfigForm.tsx';
import { EnvBundleMultiSelect } from './EnvBundleMultiSelect.tsx';

afterEach(cleanup);

/**
 * No bundle is primary, so the order in the test comes from the clicks alone.
 */
const bundles = ['a', 'b', 'c'].map((name, id) => ({
  id,
  name,
  agent_slug: '',
  kind: 'runtime',
  kind_primary: false,
}));

/**
 * Keeps the names in state, as a real caller does. Without it the picker would get an empty
 * selection after each click, and the names could not add up.
 */
function BundlePicker({ onChange }: { onChange: (names: readonly string[]) => void }) {
  const [names, setNames] = useState<readonly string[]>([]);
  const change = (next: readonly string[]) => {
    setNames(next);
    onChange(next);
  };
  const t = useTranslations();
  return (
    <EnvBundleMultiSelect
      bundles={bundles}
      selectedBundleNames={names}
      onChange={change}
      loading={false}
      t={t}
    />
  );
}

it('merges the bundles in the order in which they were ticked and moved', async () => {
  const onChange = vi.fn();
  render(
    <IntlProvider locale="en" messages={ide}>
      <BundlePicker onChange={onChange} />
    </IntlProvider>,
  );
  for (const name of ['a', 'b', 'c']) await userEvent.click(screen.getByText(name));
  // The third button is that of "c", which changes places with "b": a, b, c becomes a, c, b.
  await userEvent.click(screen.getAllByRole('button', { name: 'Move up' })[2]!);
  expect(onChange).toHaveBeenLastCalledWith(['a', 'c', 'b']);
  // Unticks "a", the first in the list. The others must keep their moved order rather than return
  // to that of `bundles`.
  await userEvent.click(screen.getAllByRole('checkbox')[0]!);
  expect(onChange).toHaveBeenLastCalledWith(['c', 'b']);
});

it("draws a control for every type of an agent's settings, and reports what is entered", async () => {
  // One field for each type that has an editor, and "model_list" as one that has none.
  const fields: ConfigField[] = [
    { name: 'fast', type: 'boolean', default: true },
    { name: 'nick_name', type: 'string' },
    { name: 'key', type: 'secret', default: 'x' },
    { name: 'turns', type: 'number', default: 3 },
    { name: 'color', type: 'select', options: [{ value: 'red' }, { value: 'blue' }] },
    { name: 'models', type: 'model_list' },
  ];
  const onChange = vi.fn();
  // `values` stays empty throughout, so the controls start from the defaults: "fast" is checked,
  // and a click reports false.
  render(<ConfigForm fields={fields} values={{}} onChange={onChange} agentSlug="aider" />);
  await userEvent.click(screen.getByRole('checkbox', { name: 'Fast' }));
  // One letter only: the value is never passed back, so a second letter would not be added to the
  // first.
  await userEvent.type(screen.getByRole('textbox', { name: 'Nick Name' }), 'A');
  expect(screen.getByLabelText('Key').getAttribute('type')).toBe('password');
  await userEvent.clear(screen.getByRole('spinbutton', { name: 'Turns' }));
  await userEvent.click(screen.getByRole('combobox', { name: 'Color' }));
  await userEvent.click(screen.getByRole('option', { name: 'blue' }));
  expect(screen.getByText('Unknown field type: model_list (models)')).toBeDefined();
  // An emptied number is null, not 0 or NaN. The secret was only looked at and the unknown type
  // has no control, so neither reports anything.
  expect(onChange.mock.calls).toEqual([
    ['fast', false],
    ['nick_name', 'A'],
    ['turns', null],
    ['color', 'blue'],
  ]);
});
