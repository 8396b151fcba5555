// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { createTranslator } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { MessageEditor } from './MessageEditor.tsx';

afterEach(() => {
  cleanup();
  localStorage.clear();
});

it('keeps what is typed while an edit is being saved', async () => {
  await openScriptedWindow();
  const user = userEvent.setup();
  // One promise per save. The mock records a call before it runs the function, so the first save
  // finds a call count of 1 and takes `answers[0]`.
  const answers = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  const onSave = vi.fn(() => answers[onSave.mock.calls.length - 1]!.promise);
  const onClose = vi.fn();
  const message = { id: 1, body: 'Tea', messageType: 'text', createdAt: '2027-01-02T08:00:00Z' };
  render(<MessageEditor message={message} onSave={onSave} onClose={onClose} t={createTranslator({})} />);

  // Nothing clicks the field, so the editor itself has to take the focus, with the cursor behind
  // `Tea`. Enter saves `Tea at four`, and ` sharp` is typed before the reply.
  await user.keyboard(' at four{Enter} sharp');
  await act(async () => answers[0]!.resolve());
  // The save succeeded, but the field has moved on since. Closing now would lose the newer words.
  expect(onClose).not.toHaveBeenCalled();
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('Tea at four sharp');

  await user.keyboard('{Enter}');
  await act(async () => answers[1]!.resolve());
  expect(onSave).toHaveBeenLastCalledWith(expect.objectContaining({ source: 'Tea at four sharp' }));
  expect(onClose).toHaveBeenCalledOnce();
});
