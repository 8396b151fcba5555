// The middle of a pane that can't show its pod: an icon, a sentence, what else there is to say, and a way out.
import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { cn } from '@/components/ui/class-names.ts';

export interface PaneStateMessageProps {
  icon: ReactNode;
  title: string;
  /** Without it there is no Close button. */
  onClose?: () => void;
  /** For a pod that has failed, or a pane that should be closed. */
  isCloseRed?: boolean;
  role?: 'alert' | 'status';
  children?: ReactNode;
}

export function PaneStateMessage({
  icon,
  title,
  onClose,
  isCloseRed = false,
  role = 'status',
  children,
}: PaneStateMessageProps) {
  return (
    <div className="flex h-full flex-col items-center justify-center-safe gap-3 overflow-auto p-6 text-center">
      <div role={role} className="flex flex-col items-center gap-3">
        <span className="[&_svg]:size-8 [&_svg]:stroke-[1.5]">{icon}</span>
        <p className="max-w-prose break-words font-medium text-control">{title}</p>
      </div>
      {children}
      {onClose && (
        <Button
          type="button"
          variant="outline"
          size="sm"
          onClick={onClose}
          className={cn('mt-1', isCloseRed && 'border-destructive text-destructive hover:text-destructive')}
        >
          <X />
          Close
        </Button>
      )}
    </div>
  );
}
