// The dialog in which a pod is created: from the shell, from the workspace, or for a ticket.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { useEffect, useMemo, useRef } from 'react';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/components/ui/Dialog.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CreatePodForm } from './CreatePodForm.tsx';
import type { CreatePodFormConfig } from './create-pod-config.ts';
import type { TicketContext } from './ticket-context.ts';

export interface CreatePodModalProps {
  open: boolean;
  onClose: () => void;
  /** Called before `onClose`. */
  onCreated: (pod: CachedPod) => void;
  /** The pod is made for this ticket: prompt and repository come from it. */
  ticketContext?: TicketContext;
}

export function CreatePodModal({ open, ...opening }: CreatePodModalProps) {
  const t = useTranslations();
  return (
    <Dialog open={open} onOpenChange={opening.onClose}>
      <DialogContent
        aria-describedby={undefined}
        // What is filled in here is too much to lose by a click beside the box.
        onInteractOutside={(event) => event.preventDefault()}
        // Always as high: nothing jumps when an agent brings its fields.
        className="flex h-128 max-h-[90vh] flex-col"
      >
        <DialogHeader>
          <DialogTitle>{t('ide.createPod.title')}</DialogTitle>
        </DialogHeader>
        <FormOfOpening {...opening} />
      </DialogContent>
    </Dialog>
  );
}

/** Lives as long as the dialog is open. A pod that is created later shows, but closes no dialog that was opened since. */
function FormOfOpening({ onClose, onCreated, ticketContext }: Omit<CreatePodModalProps, 'open'>) {
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const config = useMemo<CreatePodFormConfig>(
    () => ({
      scenario: ticketContext ? 'ticket' : 'workspace',
      context: ticketContext && { ticket: ticketContext },
      onSuccess: (pod) => {
        onCreated(pod);
        if (isOpen.current) onClose();
      },
      onCancel: onClose,
    }),
    [ticketContext, onCreated, onClose],
  );
  return <CreatePodForm config={config} />;
}
