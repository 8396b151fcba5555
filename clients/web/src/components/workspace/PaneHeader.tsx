// The strip above a pod's pane: a state's dot, the pod's title and short key, what its agent does; buttons at the right.
import type { ComponentProps, ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { shortcutText } from '@/components/ui/shortcut-text.ts';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { getShortPodKey } from '@/lib/pods/pod-display-name.ts';
import { HEADER_KEY } from './pane-focus.ts';
import { TerminalAgentStatus } from './TerminalAgentStatus.tsx';
import { usePodTitle } from './use-pod-title.ts';

export interface PaneHeaderProps extends ComponentProps<'div'> {
  podKey: string;
  /** Colour and motion of the dot, such as "bg-success". */
  dotClass: string;
  /** What the dot says, for its tooltip. */
  dotLabel: string;
  /** Makes the part with the title draggable. */
  dragProps?: ComponentProps<'div'>;
  children?: ReactNode;
}

export function PaneHeader({
  podKey,
  dotClass,
  dotLabel,
  dragProps,
  className,
  children,
  ...rest
}: PaneHeaderProps) {
  const title = usePodTitle(podKey);
  return (
    <div
      {...rest}
      data-pane-header
      className={cn(
        '@container relative flex h-8 shrink-0 items-center gap-2 border-b bg-muted pr-1',
        className,
      )}
    >
      <Tooltip
        side="bottom"
        align="start"
        className="flex-col items-start gap-0"
        content={
          <>
            <span className="font-medium">{title}</span>
            <span>To the header and back: {shortcutText(HEADER_KEY)}</span>
          </>
        }
      >
        <div {...dragProps} className="flex h-full min-w-0 flex-1 items-center gap-2 pl-2.5">
          <span
            role="img"
            aria-label={dotLabel}
            title={dotLabel}
            className={cn('size-2 shrink-0 rounded-full', dotClass)}
          />
          <h2 className="truncate font-medium text-xs">{title}</h2>
          {/* A narrow pane has room for its title only. */}
          <span className="@max-[400px]:hidden shrink-0 font-mono text-muted-foreground text-xs">
            {getShortPodKey(podKey)}
          </span>
          <span className="@max-[480px]:hidden flex shrink-0">
            <TerminalAgentStatus podKey={podKey} />
          </span>
        </div>
      </Tooltip>
      {/*
        Where title and buttons don't both fit, the buttons appear when the pointer is over the header. On touch screens
        they can't be pressed while they are invisible.
      */}
      <div
        className={cn(
          'flex shrink-0 items-center bg-muted focus-within:opacity-100 [div:hover>&]:pointer-events-auto [div:hover>&]:opacity-100',
          '@max-[280px]:absolute @max-[280px]:right-1 @max-[280px]:pl-1 @max-[280px]:opacity-0',
          'pointer-coarse:@max-[280px]:pointer-events-none',
        )}
      >
        {children}
      </div>
    </div>
  );
}
