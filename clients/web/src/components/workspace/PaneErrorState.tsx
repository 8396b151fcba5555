// Shown in a pane whose pod can't be used any more, or could not be found.
import { CircleAlert } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import { PaneStateMessage } from './PaneStateMessage.tsx';

/**
 * Makes the error text the title of an alert, with fixed advice below it. Each button depends on
 * its callback: without onRetry there is no "Try again", without onClose no "Close", and with
 * neither the pane shows only the text.
 */
export interface PaneErrorStateProps {
  error: string;
  onRetry?: () => void;
  onClose?: () => void;
}

export function PaneErrorState({ error, onRetry, onClose }: PaneErrorStateProps) {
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
      {onRetry && (
        <Button type="button" variant="outline" size="sm" onClick={onRetry}>
          Try again
        </Button>
      )}
    </PaneStateMessage>
  );
}
