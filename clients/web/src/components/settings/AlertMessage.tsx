// The outcome of an action on a settings page, until it is dismissed.
import { Notice, type NoticeProps } from '@/components/ui/Notice.tsx';

export interface AlertMessageProps {
  type: NonNullable<NoticeProps['tone']>;
  message: string | undefined;
  onDismiss?: () => void;
  className?: string;
}

export function AlertMessage({ type, message, onDismiss, className }: AlertMessageProps) {
  return (
    <Notice tone={type} onDismiss={onDismiss} className={className}>
      {message}
    </Notice>
  );
}
