// The label, colour and icon with which a ticket's status or priority is shown.
import type { ReactNode } from 'react';
import type { Tone } from '@/theme/tones.ts';
import { PriorityIcon, type TicketIconSize, TicketStatusIcon } from './TicketIcons.tsx';
import { lookOf, PRIORITIES, STATUSES } from './ticket-looks.ts';

/**
 * Both functions look up an entry and return its label, tone and icon; without an entry, the tone
 * is neutral.
 */
export interface DisplayInfo {
  label: string;
  tone: Tone;
  icon: ReactNode;
}

/**
 * Receives the full key, such as tickets.status.done, so a translator already bound to the tickets
 * namespace doesn't fit.
 */
type Translate = (key: string) => string;

/** With a translator, the label is translated. */
export function getStatusDisplayInfo(status: string, option: Translate | TicketIconSize = 'sm'): DisplayInfo {
  const look = lookOf(STATUSES, status);
  // A function is taken as the translator and any other value as the icon size, so a translated
  // label comes with the small icon.
  const byCatalog = typeof option === 'function';
  return {
    label: byCatalog ? option(`tickets.status.${status}`) : (look?.label ?? status),
    tone: look?.tone ?? 'neutral',
    icon: <TicketStatusIcon status={status} size={byCatalog ? 'sm' : option} />,
  };
}

export function getPriorityDisplayInfo(
  priority: string,
  option: Translate | TicketIconSize = 'sm',
): DisplayInfo {
  // Undefined without an entry; the raw priority is then the label, unless a translator is given.
  const look = lookOf(PRIORITIES, priority);
  const byCatalog = typeof option === 'function';
  return {
    label: byCatalog ? option(`tickets.priority.${priority}`) : (look?.label ?? priority),
    tone: look?.tone ?? 'neutral',
    icon: <PriorityIcon priority={priority} size={byCatalog ? 'sm' : option} />,
  };
}
