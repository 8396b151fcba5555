// @vitest-environment jsdom
import { OrgService } from '@corvantile/schema/org';
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { DesktopIntlProvider } from '@/lib/i18n/DesktopIntlProvider.tsx';
import { LOCALE_STORAGE_KEY } from '@/lib/i18n/locales.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { AssigneeSelect } from './AssigneeSelect.tsx';

// Renders the select with real translations against a scripted host and reads the text of its
// opened list, once for an empty organisation and once for a failed request. The language comes
// from localStorage, so it is cleared after each case.
afterEach(() => {
  cleanup();
  localStorage.clear();
});

it.each([
  ['has no members', () => ({ items: [], total: 0n }), 'Niemand zugewiesen'],
  ['could not be asked', () => Promise.reject(new Error('offline')), 'Konnte nicht geladen werden'],
])('says in the chosen language that the organisation %s', async (_case, answer, text) => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Must be stored before the provider renders.
  localStorage.setItem(LOCALE_STORAGE_KEY, 'de');
  const host = await openScriptedWindow();
  host.answer(OrgService.method.listMembers, answer);
  render(
    <DesktopIntlProvider>
      <AssigneeSelect id="assignees" value={[]} onChange={() => {}} />
    </DesktopIntlProvider>,
  );
  await userEvent.click(await screen.findByRole('button'));
  // Polls because the answer arrives later, and reads the parent because the text may stand beside
  // the listbox.
  await expect.poll(() => screen.queryByRole('listbox')?.parentElement?.textContent).toContain(text);
});
