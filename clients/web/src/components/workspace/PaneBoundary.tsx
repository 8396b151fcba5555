// Keeps what goes wrong in one pane there: it says so, and can be tried again or closed.
import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { ErrorBoundary } from '@/components/ui/ErrorBoundary.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { PaneStateMessage } from './PaneStateMessage.tsx';

export interface PaneBoundaryProps {
  /** The pod, or whatever the pane shows. */
  of: unknown;
  onClose?: () => void;
  /** Around the message, where the pane's own frame may be what failed. */
  frame?: (message: ReactNode) => ReactNode;
  children: ReactNode;
}

export function PaneBoundary({ of, onClose, frame = (message) => message, children }: PaneBoundaryProps) {
  const t = useTranslations('common.notDrawn');
  return (
    <ErrorBoundary
      of={of}
      fallback={(_reason, retry) =>
        frame(
          <PaneStateMessage
            role="alert"
            icon={<CircleAlert className="text-destructive" />}
            title={t('pane')}
            onClose={onClose}
          >
            <Button type="button" variant="outline" size="sm" onClick={retry}>
              {t('retry')}
            </Button>
          </PaneStateMessage>,
        )
      }
    >
      {children}
    </ErrorBoundary>
  );
}
