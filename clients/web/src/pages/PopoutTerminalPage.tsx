// The page of a window that shows a single pod's terminal.
import { useEffect } from 'react';
import { TerminalPane } from '@/components/workspace/TerminalPane.tsx';
import { useParams } from '@/lib/navigation/navigation.ts';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import { RealtimeProvider } from '@/lib/realtime/RealtimeProvider.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { useWorkspaceStore } from '@/lib/workspace/workspace-store.ts';

/**
 * Shows the terminal of the pod named in the route, inside a `RealtimeProvider` of its own, and
 * titles the window with the short pod key. The pane id is derived from the pod key, so key `abc`
 * gives `popout-abc`. The same id goes to the workspace store as the active pane and to
 * `TerminalPane`, so the two must stay equal. The hooks stand before the early return because
 * React needs them in the same order on each render.
 */
export default function PopoutTerminalPage() {
  const { podKey } = useParams();
  const user = useCurrentUser();
  useEffect(() => {
    if (podKey) document.title = `Terminal - ${getShortPodKey(podKey)}`;
  }, [podKey]);
  const paneId = `popout-${podKey}`;
  useEffect(() => useWorkspaceStore.getState().setActivePane(paneId), [paneId]);
  if (!user || !podKey) return null;
  return (
    <RealtimeProvider>
      <div className="flex h-full flex-col bg-background">
        <TerminalPane paneId={paneId} podKey={podKey} isActive showHeader allowSplit={false} />
      </div>
    </RealtimeProvider>
  );
}
