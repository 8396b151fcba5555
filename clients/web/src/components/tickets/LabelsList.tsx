// A ticket's labels in their colours.
import type { CachedLabel } from '@corvantile/state/ticket/ticket-records.ts';
import type { CSSProperties } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import './tickets.css';

export interface LabelsListProps {
  labels: readonly CachedLabel[] | undefined;
  className?: string;
}

const asStyle = (color: string) =>
  (/^#[0-9a-f]{6}$/i.test(color) ? { '--label': color } : undefined) as CSSProperties | undefined;

/** The stylesheet mixes the label's colour with the theme's text colour: pure yellow is unreadable on a light background. */
export function LabelsList({ labels, className }: LabelsListProps) {
  if (!labels?.length) return null;
  return (
    <ul className={cn('flex flex-wrap gap-1', className)}>
      {labels.map(({ id, name, color }) => (
        <li
          key={id}
          style={asStyle(color)}
          className="ticket-label inline-block max-w-full truncate rounded-sm px-1.5 text-xs leading-5"
        >
          {name}
        </li>
      ))}
    </ul>
  );
}
