// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { InlineEditableText } from './InlineEditableText.tsx';

afterEach(cleanup);

it('leaves what somebody else wrote meanwhile, unless the text was changed here as well', async () => {
  const user = userEvent.setup();
  const onSave = vi.fn(async () => {});
  const shown = (value: string) => <InlineEditableText label="Title" value={value} onSave={onSave} />;
  const { rerender } = render(shown('Pier'));
  await user.click(screen.getByRole('button', { name: 'Pier' }));
  rerender(shown('Harbour'));
  await user.tab();
  await user.click(document.body);
  expect(onSave).not.toHaveBeenCalled();

  await user.click(screen.getByRole('button', { name: 'Harbour' }));
  rerender(shown('Quay'));
  await user.keyboard('Pier{Enter}');
  expect(onSave).toHaveBeenCalledExactlyOnceWith('Pier');
});

it('saves what stands in a field that goes away with its page, unless it was given up', async () => {
  const user = userEvent.setup();
  const onSave = vi.fn(async () => {});
  const open = () => render(<InlineEditableText label="Title" value="Pier" onSave={onSave} />);
  const { unmount } = open();
  await user.click(screen.getByRole('button', { name: 'Pier' }));
  await user.keyboard('Harbour');
  unmount();
  expect(onSave).toHaveBeenCalledExactlyOnceWith('Harbour');

  const { unmount: leave } = open();
  await user.click(screen.getByRole('button', { name: 'Pier' }));
  await user.keyboard('Quay{Escape}');
  leave();
  expect(onSave).toHaveBeenCalledOnce();
});
