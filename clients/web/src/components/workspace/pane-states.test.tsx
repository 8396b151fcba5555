// @vitest-environment jsdom
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { dispatchInsertController } from '@/lib/autopilot/autopilot-store.ts';
import { useIDEStore } from '@/lib/layout/ide-store.ts';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { AutopilotOverlay } from './AutopilotOverlay.tsx';
import { PaneLoadingState } from './PaneLoadingState.tsx';

beforeEach(async () => {
  await openScriptedWindow();
});
afterEach(cleanup);

it('shows how far a pod has started, but not once it has ended', () => {
  const initProgress = { phase: 'starting_agent', progress: 85, message: 'Starting the agent' };
  const { rerender } = render(<PaneLoadingState podStatus="initializing" initProgress={initProgress} />);
  expect(screen.getByText('starting_agent - 85%')).toBeDefined();
  rerender(<PaneLoadingState podStatus="completed" initProgress={initProgress} />);
  expect(document.body.textContent).toBe('Pod completedStatus: completed');
});

it('opens the bottom panel for the autopilot of the active pane alone, once for each reason', () => {
  const isOpen = () => useIDEStore.getState().bottomPanelOpen;
  const { setBottomPanelOpen } = useIDEStore.getState();
  dispatchInsertController({
    id: 1,
    autopilot_controller_key: 'c',
    pod_key: 'p',
    phase: 'waiting_approval',
    current_iteration: 3,
    max_iterations: 10,
    circuit_breaker: { state: 'open' },
    user_takeover: false,
    created_at: '',
  });
  setBottomPanelOpen(false);
  const { rerender } = render(<AutopilotOverlay podKey="p" isActive={false} />);
  expect(screen.getByText('Circuit Breaker Triggered')).toBeDefined();
  expect(isOpen()).toBe(false);
  rerender(<AutopilotOverlay podKey="p" isActive />);
  expect(isOpen()).toBe(true);
  setBottomPanelOpen(false);
  rerender(<AutopilotOverlay podKey="p" isActive={false} />);
  rerender(<AutopilotOverlay podKey="p" isActive />);
  expect(isOpen()).toBe(false);
});
