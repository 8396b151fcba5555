// Loading indicators: a spinner, alone or centred in its container.
import { cn } from './class-names.ts';
import { LoadingText } from './LoadingText.tsx';

export interface SpinnerProps {
  /** "sm" beside a line of text, "default" alone in an area. */
  size?: 'sm' | 'default';
  className?: string;
}

export function Spinner({ size = 'default', className }: SpinnerProps) {
  return (
    <svg
      viewBox="0 0 24 24"
      fill="none"
      aria-hidden="true"
      className={cn(
        'shrink-0 animate-spin',
        size === 'sm' ? 'size-4' : 'size-6 text-muted-foreground',
        className,
      )}
    >
      <circle cx="12" cy="12" r="9.5" stroke="currentColor" strokeWidth="2.5" opacity="0.2" />
      <path d="M12 2.5a9.5 9.5 0 0 1 9.5 9.5" stroke="currentColor" strokeWidth="2.5" strokeLinecap="round" />
    </svg>
  );
}

export function CenteredSpinner({ className }: { className?: string }) {
  return (
    <output className={cn('flex h-full w-full items-center justify-center', className)}>
      <Spinner className="appear-late" />
      <LoadingText />
    </output>
  );
}
