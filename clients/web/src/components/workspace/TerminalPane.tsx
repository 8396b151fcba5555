// A pane with one pod's terminal: header, autopilot banners, the terminal or why there is none, relay badge.
import { type KeyboardEvent, useState } from 'react';
import { CreateAutopilotControllerModal } from '@/components/autopilot/CreateAutopilotControllerModal.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { useAutopilotControllerByPodKey } from '@/lib/autopilot/autopilot-store.ts';
import { isTouchPrimaryInput } from '@/lib/terminal/touch-input.ts';
import { useTerminal } from '@/lib/terminal/use-terminal.ts';
import { useTouchScroll } from '@/lib/terminal/use-touch-scroll.ts';
import { dropInput } from '@/lib/terminal/waiting-input.ts';
import type { SplitDirection } from '@/lib/workspace/split-tree.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';
import { AutopilotOverlay } from './AutopilotOverlay.tsx';
import { ConnectionFailed } from './ConnectionFailed.tsx';
import { EarlyField } from './EarlyField.tsx';
import { EarlyTerminalInput } from './EarlyTerminalInput.tsx';
import { PaneFrame } from './PaneFrame.tsx';
import { PodPaneBody } from './PodPaneBody.tsx';
import { useFocusRequest } from './pane-focus.ts';
import { RelayStatusOverlay } from './RelayStatusOverlay.tsx';
import { SplitPodSelector } from './SplitPodSelector.tsx';
import { isSearchKey } from './search-key.ts';
import { TerminalPaneHeader } from './TerminalPaneHeader.tsx';
import { TerminalSearch } from './TerminalSearch.tsx';
import { useLeavingDescription } from './use-leaving-description.ts';
import { useMaximized } from './use-maximized.ts';
import { hasEnded, usePodStatus } from './use-pod-status.ts';
import { usePodTitle } from './use-pod-title.ts';

/**
 * Joins the state of a pod, its live terminal and the dialogs of its pane. The pod's status and
 * the early input decide when useTerminal is told that it may start; until a terminal exists an
 * early field takes the typing. The terminal, its connection status and its runner state then feed
 * the header, the search and the relay badge. Closing the pane and moving it out are built here
 * from the caller's callbacks, because they treat waiting input differently.
 */
export interface TerminalPaneProps {
  paneId: string;
  podKey: string;
  isActive: boolean;
  /**
   * Without it the pane offers neither closing nor moving out.
   */
  onClose?: () => void;
  onPopout?: () => void;
  /**
   * When false, the terminal gets more padding at the top and the relay badge moves down into that
   * strip.
   */
  showHeader: boolean;
  className?: string;
  /** False where there is no workspace to split, as in a window of its own. */
  allowSplit?: boolean;
}

export function TerminalPane({
  paneId,
  podKey,
  isActive,
  onClose,
  onPopout,
  showHeader,
  className,
  allowSplit = true,
}: TerminalPaneProps) {
  const status = usePodStatus(podKey);
  const fontSize = useWorkspaceStore((state) => state.terminalFontSize);
  const hasAutopilot = useAutopilotControllerByPodKey(podKey) !== undefined;
  // Given to the terminal and to the early input alike, so a request for focus reaches whichever
  // of them takes the typing.
  const focusRequest = useFocusRequest(paneId);
  const [isComposingEarly, setComposingEarly] = useState(false);
  // Stays false while text is being composed in the early field, even if the pod is ready. That
  // field is unmounted as soon as a terminal exists, which would cut the composition short.
  const isReady = status.isPodReady && !isComposingEarly;
  const live = useTerminal(podKey, fontSize, isReady, isActive, focusRequest);
  const { terminalRef, terminal, connectionStatus, isRunnerDisconnected } = live;
  // These hooks run on each render, also before there is a terminal; the emulator they get is then
  // undefined.
  useTouchScroll(terminalRef, terminal?.emulator, isTouchPrimaryInput());
  useLeavingDescription(terminal?.emulator);

  const podTitle = usePodTitle(podKey);
  const [isMaximized, toggleMaximized] = useMaximized(paneId, isActive);
  /** How often the search key was pressed since the search was closed. */
  const [searchCalls, setSearchCalls] = useState(0);
  const [isStartingAutopilot, setStartingAutopilot] = useState(false);
  // The direction also says whether the dialog is open: null keeps it closed, and both choosing a
  // pod and cancelling set it back to null.
  const [splitDirection, setSplitDirection] = useState<SplitDirection | null>(null);

  // Stays undefined without a callback, so the header and the body can tell that closing isn't
  // possible. Closing for good also drops the input kept for this pod.
  const close =
    onClose &&
    (() => {
      onClose();
      dropInput(podKey);
    });
  // Needs both callbacks, since the pod opens elsewhere and then leaves this pane. It calls
  // onClose itself and not close, which would drop the waiting input. If it is undefined, the
  // header can't be dragged out.
  const moveOut =
    onPopout &&
    onClose &&
    (() => {
      onPopout();
      // What was typed still waits for the pod.
      onClose();
    });

  /** The search key is handled here and not sent to the program. */
  const takeSearchKey = (event: KeyboardEvent) => {
    if (!isSearchKey(event)) return;
    // A count and not a flag: going from 0 to 1 opens the search, and going from 1 to 2 changes
    // what the open search is given, so its field is selected again. Closing the search sets it
    // back to 0.
    setSearchCalls(searchCalls + 1);
    event.preventDefault();
    // The handler is bound to the capture phase of the element around the terminal, so stopping
    // the event here keeps it from the emulator inside.
    event.stopPropagation();
  };

  // For an ended pod the header gets both a replaced status and a false runner flag. Both are
  // needed: the header lets a disconnected runner win over the status, so with the flag left on it
  // would show the error dot instead of the disconnected one.
  return (
    <PaneFrame paneId={paneId} isActive={isActive} isMaximized={isMaximized} className={className}>
      {showHeader && (
        <TerminalPaneHeader
          podKey={podKey}
          // A pod that has ended has no connection, whatever the last status was.
          connectionStatus={hasEnded(status) ? 'disconnected' : connectionStatus}
          isRunnerDisconnected={isRunnerDisconnected && !hasEnded(status)}
          isPodReady={status.isPodReady}
          isMaximized={isMaximized}
          hasAutopilot={hasAutopilot}
          onSyncSize={() => {
            live.syncSize();
            // The press on the header's button may have taken the focus; this gives it back to the
            // terminal, so that typing goes on there.
            terminal?.emulator.focus();
          }}
          onStartAutopilot={() => setStartingAutopilot(true)}
          onSplitRight={allowSplit ? () => setSplitDirection('horizontal') : undefined}
          onSplitDown={allowSplit ? () => setSplitDirection('vertical') : undefined}
          onPopout={onPopout}
          onMaximize={toggleMaximized}
          onMoveOut={moveOut}
          onClose={close}
        />
      )}
      {/* What the autopilot asks depends on its height. */}
      <div className="flex min-h-0 flex-1 flex-col [container-type:size]">
        <AutopilotOverlay podKey={podKey} isActive={isActive} hasBottomPanel={showHeader && allowSplit} />
        <div className="relative min-h-0 flex-1">
          {!terminal && !hasEnded(status) && (
            <EarlyField onComposing={setComposingEarly}>
              <EarlyTerminalInput
                podKey={podKey}
                isKnown={status.podStatus !== 'unknown'}
                focusRequest={focusRequest}
              />
            </EarlyField>
          )}
          <PodPaneBody podKey={podKey} status={status} onClose={close}>
            <div
              // Without a header the relay badge has a strip of its own.
              className={cn('h-full bg-[#1e1e1e] pb-1 pl-2', showHeader ? 'pt-2' : 'pt-5')}
              onKeyDownCapture={takeSearchKey}
            >
              <div ref={terminalRef} className="h-full overflow-hidden" />
            </div>
            {searchCalls > 0 && terminal && (
              <TerminalSearch terminal={terminal} asked={searchCalls} onClose={() => setSearchCalls(0)} />
            )}
            {connectionStatus === 'error' && <ConnectionFailed onRetry={live.reconnect} />}
            <RelayStatusOverlay
              connectionStatus={connectionStatus}
              isRunnerDisconnected={isRunnerDisconnected}
              className={showHeader ? undefined : 'top-[3px] translate-y-0'}
            />
          </PodPaneBody>
        </div>
      </div>
      <SplitPodSelector paneId={paneId} direction={splitDirection} onDone={() => setSplitDirection(null)} />
      <CreateAutopilotControllerModal
        open={isStartingAutopilot}
        onClose={() => setStartingAutopilot(false)}
        podKey={podKey}
        podTitle={podTitle}
        // The button that opened it disappears once an autopilot runs.
        onCloseAutoFocus={(event) => {
          // Stops the dialog from choosing where the focus goes. The next line then puts it into
          // the terminal, or nowhere if there is none yet.
          event.preventDefault();
          terminal?.emulator.focus();
        }}
      />
    </PaneFrame>
  );
}
