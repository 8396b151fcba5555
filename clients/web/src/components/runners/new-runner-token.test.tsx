// @vitest-environment jsdom
import { RunnerService } from '@corvantile/schema/runner_api';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { loadMessages } from '@/lib/i18n/load-messages.ts';
import { IntlProvider, useTranslations } from '@/lib/i18n/translations.tsx';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { AddRunnerDialog } from './AddRunnerDialog.tsx';
import RunnersSettings from './settings/RunnersSettings.tsx';

afterEach(cleanup);

const Settings = () => <RunnersSettings t={useTranslations()} />;
const Dialog = () => <AddRunnerDialog open onClose={() => {}} />;

it.each([
  ['the settings', Settings],
  ['the dialog for a new machine', Dialog],
])(
  '%s: a new token stays until the user closes it, also when they leave the page before',
  async (_where, Page) => {
    const host = await openScriptedWindow();
    host.answer(RunnerService.method.listRunners, {});
    host.answer(RunnerService.method.createRunnerToken, { token: 'crt_once' });
    const messages = await loadMessages('en');
    const open = () =>
      render(
        <IntlProvider locale="en" messages={messages}>
          <Page />
        </IntlProvider>,
      );
    const page = open();
    fireEvent.click(screen.getByRole('button', { name: /^Generate/ }));
    await screen.findByText('crt_once');
    page.unmount();

    const again = open();
    await screen.findByText('crt_once');
    fireEvent.click(screen.getByRole('button', { name: 'Done' }));
    again.unmount();
    render(<Page />);
    expect(screen.queryByText('crt_once')).toBeNull();
  },
);
