// Shown in a pane whose pod can't be used any more, or could not be found.
import { CircleAlert } from 'lucide-react';
import { PaneStateMessage } from './PaneStateMessage.tsx';

export function PaneErrorState({ error, onClose }: { error: string; onClose?: () => void }) {
  return (
    <PaneStateMessage
      role="alert"
      icon={<CircleAlert className="text-destructive" />}
      title={error}
      onClose={onClose}
      isCloseRed
    >
      <p className="max-w-md text-muted-foreground text-xs">
        The pod cannot be connected. Please check the pod status or create a new one.
      </p>
    </PaneStateMessage>
  );
}
