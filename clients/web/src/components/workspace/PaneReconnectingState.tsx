// Shown in a pane while its pod's runner is away and expected back.
import { RefreshCw } from 'lucide-react';
import { PaneStateMessage } from './PaneStateMessage.tsx';

export function PaneReconnectingState({ onClose }: { onClose?: () => void }) {
  return (
    <PaneStateMessage
      icon={<RefreshCw className="animate-spin text-warning" />}
      title="Runner is restarting..."
      onClose={onClose}
    >
      <p className="text-muted-foreground text-xs">
        Session will resume automatically. Your work is preserved.
      </p>
    </PaneStateMessage>
  );
}
