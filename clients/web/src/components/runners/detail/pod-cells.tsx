// The cells for a pod's sandbox and ticket in the table of a runner's pods.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { Check, Ticket, X } from 'lucide-react';
import type { Translator } from '@/lib/i18n/translations.tsx';
import type { CachedSandboxStatus } from '@/lib/runners/runner-client.ts';
import { sandboxState } from './runner-pods.ts';

/**
 * Renders the sandbox and ticket cells of a pod's row, each with a dash when there is nothing to
 * show. SandboxCell leaves the decision to sandboxState and uses the result for both the icon and
 * the translation key, while TicketCell needs only the ticket.
 */
interface SandboxCellProps {
  pod: CachedPod;
  sandbox: CachedSandboxStatus | undefined;
  t: Translator;
}

export function SandboxCell({ pod, sandbox, t }: SandboxCellProps) {
  // A running pod is 'active' even without a sandbox reply; an ended one stays undefined, and so a
  // dash, until its sandbox has been queried.
  const state = sandboxState(pod, sandbox);
  if (!state) return '-';
  return (
    <span className="flex items-center gap-1.5 whitespace-nowrap">
      {state === 'notExists' ? (
        <X className="size-4 text-muted-foreground" />
      ) : (
        <Check className="size-4 text-success" />
      )}
      {t(`runners.detail.${state}`)}
    </span>
  );
}

/**
 * The title is optional and cut to one line; its full text is in the tooltip attribute.
 */
export function TicketCell({ ticket }: Pick<CachedPod, 'ticket'>) {
  if (!ticket) return '-';
  return (
    <span className="flex max-w-48 gap-1.5">
      <Ticket className="mt-0.5 size-3.5 shrink-0 text-muted-foreground" />
      <span className="min-w-0">
        <span className="block">{ticket.slug}</span>
        {ticket.title && (
          <span className="block truncate text-muted-foreground text-xs" title={ticket.title}>
            {ticket.title}
          </span>
        )}
      </span>
    </span>
  );
}
