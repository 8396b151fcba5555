// A pane with one pod's agent: its conversation as it happens, what it asks, and the prompt box.
import { useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { ConnectionFailed } from '@/components/workspace/ConnectionFailed.tsx';
import { EarlyField } from '@/components/workspace/EarlyField.tsx';
import { PaneFrame } from '@/components/workspace/PaneFrame.tsx';
import { PodPaneBody } from '@/components/workspace/PodPaneBody.tsx';
import { useFocusRequest } from '@/components/workspace/pane-focus.ts';
import { RelayStatusOverlay } from '@/components/workspace/RelayStatusOverlay.tsx';
import { SplitPodSelector } from '@/components/workspace/SplitPodSelector.tsx';
import { useMaximized } from '@/components/workspace/use-maximized.ts';
import { hasEnded, usePodStatus } from '@/components/workspace/use-pod-status.ts';
import { useAcpSessionField } from '@/lib/acp/acp-session-store.ts';
import { type AcpRelay, useAcpRelay } from '@/lib/acp/use-acp-relay.ts';
import { useTerminalStatus } from '@/lib/terminal/use-terminal-status.ts';
import type { SplitDirection } from '@/lib/workspace/split-tree.ts';
import { AcpActivityStream } from './AcpActivityStream.tsx';
import { AcpPermissionDialog } from './AcpPermissionDialog.tsx';
import { AcpPlanTracker } from './AcpPlanTracker.tsx';
import { AcpPromptInput, type AcpPromptInputProps } from './AcpPromptInput.tsx';
import { AgentPanelHeader } from './AgentPanelHeader.tsx';
import { EarlyPrompt } from './EarlyPrompt.tsx';

/**
 * Puts a header, an early text field and the conversation of one pod into a pane frame. The pod's
 * status decides what is shown: until the pod is ready, and unless it has ended, an early field
 * takes the typing; the conversation is handed to PodPaneBody along with the same status. The
 * relay hook is called here with that readiness, and its result goes down to the conversation,
 * which shows a failure and offers the reconnect. The header's split buttons only set a direction,
 * which the split selector below reads.
 */
export interface AgentPanelProps {
  paneId: string;
  podKey: string;
  isActive: boolean;
  onClose: () => void;
  /**
   * Called in addition to the pane's own toggle, not in place of it.
   */
  onMaximize?: () => void;
  onPopout?: () => void;
  showHeader?: boolean;
  className?: string;
}

export function AgentPanel({
  paneId,
  podKey,
  isActive,
  onClose,
  onMaximize,
  onPopout,
  showHeader = true,
  className,
}: AgentPanelProps) {
  const podStatus = usePodStatus(podKey);
  // True while EarlyField reports that a composition is going on in the early prompt.
  const [isComposingEarly, setComposingEarly] = useState(false);
  // Readiness is held back during a composition, since the early field would otherwise be removed
  // in the middle of it and the unfinished characters lost. With a ready pod and isComposingEarly
  // true, isPodReady is false here and the early field stays; once the composition is over it
  // turns true and the field goes. Everything below must use this status and not podStatus, or the
  // parts would disagree.
  const status = { ...podStatus, isPodReady: podStatus.isPodReady && !isComposingEarly };
  const focusRequest = useFocusRequest(paneId);
  // Gets the held-back readiness, so the relay and the body change over together.
  const relay = useAcpRelay(podKey, paneId, status.isPodReady);
  const [isMaximized, toggleMaximized] = useMaximized(paneId, isActive);
  // Null while no split is being chosen. The header sets 'horizontal' for a split to the right and
  // 'vertical' for one downwards, and onDone sets it back to null.
  const [splitDirection, setSplitDirection] = useState<SplitDirection | null>(null);
  return (
    <PaneFrame paneId={paneId} isActive={isActive} isMaximized={isMaximized} className={className}>
      {showHeader && (
        <AgentPanelHeader
          podKey={podKey}
          podStatus={status.podStatus}
          isMaximized={isMaximized}
          onSplitRight={() => setSplitDirection('horizontal')}
          onSplitDown={() => setSplitDirection('vertical')}
          onPopout={onPopout}
          onMaximize={() => {
            // The pane changes its own state first; a parent that passed onMaximize hears of it
            // afterwards.
            toggleMaximized();
            onMaximize?.();
          }}
          onClose={onClose}
        />
      )}
      {/* Its parts ask for its height: in a low pane the conversation and the prompt come first. */}
      <div className="relative flex min-h-0 flex-1 flex-col [container-type:size]">
        {!status.isPodReady && !hasEnded(status) && (
          <EarlyField onComposing={setComposingEarly}>
            <EarlyPrompt paneId={paneId} podKey={podKey} />
          </EarlyField>
        )}
        <PodPaneBody podKey={podKey} status={status} onClose={onClose}>
          <Conversation podKey={podKey} focusRequest={focusRequest} relay={relay} />
        </PodPaneBody>
      </div>
      <SplitPodSelector paneId={paneId} direction={splitDirection} onDone={() => setSplitDirection(null)} />
    </PaneFrame>
  );
}

/**
 * A component of its own, so its subscriptions exist only where PodPaneBody renders it, and a new
 * permission request doesn't render the whole frame again.
 */
function Conversation({ podKey, focusRequest, relay }: AcpPromptInputProps & { relay: AcpRelay }) {
  // Any status but 'none' brings up the overlay. With 'error', or when the relay hook reports a
  // failure, the retry is shown as well.
  const { status, runnerDisconnected } = useTerminalStatus(podKey);
  // The dialog appears while at least one request is pending. The prompt stays mounted beside it
  // and is at most hidden visually, so it can keep the focus.
  const requests = useAcpSessionField(podKey, (session) => session.pendingPermissions);
  return (
    <>
      <AcpPlanTracker podKey={podKey} />
      {/* Scrolls below the relay badge. */}
      <div className="relative flex min-h-0 flex-1 flex-col pt-2 [@container_(max-height:40px)]:pt-0">
        {status !== 'none' && (
          <RelayStatusOverlay connectionStatus={status} isRunnerDisconnected={runnerDisconnected} />
        )}
        {(relay.hasFailed || status === 'error') && <ConnectionFailed onRetry={relay.reconnect} />}
        <AcpActivityStream podKey={podKey} />
      </div>
      {requests.length > 0 && <AcpPermissionDialog podKey={podKey} requests={requests} />}
      {/* What the agent asks comes first where there is no room for both. The prompt keeps the focus. */}
      <div className={cn('shrink-0', requests.length > 0 && '[@container_(max-height:100px)]:sr-only')}>
        <AcpPromptInput podKey={podKey} focusRequest={focusRequest} />
      </div>
    </>
  );
}
