// Shown for a record that doesn't exist or was deleted, with a link back to the list.
import { ArrowLeft, type LucideIcon } from 'lucide-react';
import { Button } from './Button.tsx';
import { EmptyState } from './EmptyState.tsx';

export interface MissingRecordProps {
  icon: LucideIcon;
  title: string;
  backText: string;
  onBack: () => void;
}

export function MissingRecord({ icon: Icon, title, backText, onBack }: MissingRecordProps) {
  return (
    <EmptyState
      size="full"
      icon={<Icon strokeWidth={1.25} />}
      title={title}
      actions={
        <Button variant="outline" onClick={onBack}>
          <ArrowLeft />
          {backText}
        </Button>
      }
    />
  );
}
