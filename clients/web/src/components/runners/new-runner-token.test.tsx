// @vitest-environment jsdom
import { RunnerService } from '@corvantile/schema/runner_api';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import type { ReactElement } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { loadMessages } from '@/lib/i18n/load-messages.ts';
import { IntlProvider, useTranslations } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { AddRunnerDialog } from './AddRunnerDialog.tsx';
import RunnersSettings from './settings/RunnersSettings.tsx';

// Checks how long a newly created runner token stays on show, in the settings and in the dialog
// that can both create one. openWindow scripts a host without runners and with a fixed token,
// loads the English messages and returns a function that renders a page with them. The tests then
// press the buttons by their English names and look for the token's text.
afterEach(cleanup);

/**
 * The translator comes from a hook, which has to be called inside a component, here one rendered
 * below IntlProvider.
 */
const Settings = () => <RunnersSettings t={useTranslations()} />;
const Dialog = () => <AddRunnerDialog open onClose={() => {}} />;

async function openWindow() {
  const host = await openScriptedWindow();
  host.answer(RunnerService.method.listRunners, {});
  host.answer(RunnerService.method.createRunnerToken, { token: 'crt_once' });
  const messages = await loadMessages('en');
  const open = (page: ReactElement) =>
    render(
      <IntlProvider locale="en" messages={messages}>
        {page}
      </IntlProvider>,
    );
  return { host, open };
}
/**
 * Matches only the start of the name, so one helper serves both pages.
 */
const generate = () => fireEvent.click(screen.getByRole('button', { name: /^Generate/ }));

it.each([
  ['the settings', Settings],
  ['the dialog for a new machine', Dialog],
])(
  '%s: a new token stays until the user closes it, also when they leave the page before',
  async (_where, Page) => {
    const { open } = await openWindow();
    const page = open(<Page />);
    generate();
    await screen.findByText('crt_once');
    // Unmounting discards the page's own state, so a token found after opening it again must have
    // been kept outside the page.
    page.unmount();

    const again = open(<Page />);
    await screen.findByText('crt_once');
    fireEvent.click(screen.getByRole('button', { name: 'Done' }));
    again.unmount();
    // Mounted a third time to show that Done has cleared the kept token, and not just hidden it in
    // the page where it was pressed.
    render(<Page />);
    expect(screen.queryByText('crt_once')).toBeNull();
  },
);

it('tells of a failure until a token is created', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { host, open } = await openWindow();
  // Takes the place of the successful answer that openWindow has set.
  host.refuse(RunnerService.method.createRunnerToken, { kind: 'http', status: 500, message: 'Busy' });
  open(<Settings />);
  generate();
  await screen.findByRole('alert');
  host.answer(RunnerService.method.createRunnerToken, { token: 'crt_next' });
  generate();
  await screen.findByText('crt_next');
  // With hidden: true the query also finds alerts that are outside the accessibility tree, so the
  // old alert must be gone and not merely concealed.
  expect(screen.queryByRole('alert', { hidden: true })).toBeNull();
});
