// @vitest-environment jsdom
import { AutopilotControllerService } from '@corvantile/schema/autopilot';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { useAutopilotControllerByPodKey, useAutopilotStore } from '@/lib/autopilot/autopilot-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { AutopilotStatusBar } from './AutopilotStatusBar.tsx';
import { ControlButtons } from './ControlButtons.tsx';

// Checks that a double click on "Pause" doesn't also press the "Resume" button that takes its
// place. The same steps run against the panel's buttons and the status bar.
afterEach(cleanup);

const methods = AutopilotControllerService.method;

it.each([
  ['a panel', ControlButtons],
  ['a pane', Bar],
])('pauses by a double click in %s, and does not go on at once', async (_where, Buttons) => {
  const host = await openScriptedWindow();
  host.answer(methods.listAutopilotControllers, {
    items: [{ autopilotControllerKey: 'c', podKey: 'p', phase: 'running' }],
  });
  host.answer(methods.pauseAutopilotController, {});
  host.answer(methods.resumeAutopilotController, {});
  await useAutopilotStore.getState().fetchAutopilotControllers();
  // Reads the controller from the store, so the pause changes its phase and swaps the buttons, as
  // in the running app.
  function Shown() {
    const controller = useAutopilotControllerByPodKey('p');
    return controller && <Buttons autopilotController={controller} />;
  }
  render(<Shown />);
  const press = async (name: string, detail: number) => {
    const button = await screen.findByRole('button', { name });
    // The detail of a click event is its count in a row: 2 marks the second half of a double
    // click.
    await act(async () => void fireEvent.click(button, { detail }));
  };
  await press('Pause', 1);
  await press('Resume', 2);
  expect(host.requests(methods.resumeAutopilotController)).toHaveLength(0);
  // A fresh single click must still resume.
  await press('Resume', 1);
  expect(host.requests(methods.resumeAutopilotController)).toHaveLength(1);
});

/**
 * Adapts the bar to the prop name of the other component. As a function declaration it is hoisted,
 * so the table above can use it.
 */
function Bar({ autopilotController }: Parameters<typeof ControlButtons>[0]) {
  return <AutopilotStatusBar controller={autopilotController} />;
}
