// A small icon button in a pane's header. A click on it does not reach the pane behind it.
import type { ReactNode } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { useFirstPress } from '@/components/ui/use-first-press.ts';
import { usePassFocusOn } from './pane-focus.ts';

export interface PaneIconButtonProps {
  onClick: () => void;
  /** Its tooltip, and its name for assistive technology. */
  title: string;
  icon: ReactNode;
  /** Such as "hover:text-destructive". */
  hoverColor?: string;
}

export function PaneIconButton({ onClick, title, icon, hoverColor }: PaneIconButtonProps) {
  const button = usePassFocusOn<HTMLButtonElement>();
  const isMeant = useFirstPress();
  return (
    <IconButton
      ref={button}
      label={title}
      className={cn('size-6 [&_svg:not([class*=size-])]:size-3.5', hoverColor)}
      onClick={(event) => {
        event.stopPropagation();
        // After a pane has closed, another pane's button may be in the same place.
        if (isMeant(event, event.currentTarget)) onClick();
      }}
    >
      {icon}
    </IconButton>
  );
}
