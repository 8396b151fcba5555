// The dialog to create a pod: from the shell, from the workspace, or for a ticket.
import type { CachedPod } from '@corvantile/state/pod/pod-records.ts';
import { useMemo } from 'react';
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '@/components/ui/Dialog.tsx';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { CreatePodForm } from './CreatePodForm.tsx';
import type { CreatePodFormConfig } from './create-pod-config.ts';
import type { TicketContext } from './ticket-context.ts';

export interface CreatePodModalProps {
  open: boolean;
  onClose: () => void;
  /** Called before `onClose`. */
  onCreated: (pod: CachedPod) => void;
  /** The ticket that the pod is for, with the initial prompt and the repository. */
  ticketContext?: TicketContext;
}

export function CreatePodModal({ open, ...opening }: CreatePodModalProps) {
  return (
    <Dialog open={open} onOpenChange={opening.onClose}>
      {open && <OpenDialog {...opening} />}
    </Dialog>
  );
}

/** A click outside or a single Escape must not discard a form with this many fields. */
function OpenDialog({ onClose, onCreated, ticketContext }: Omit<CreatePodModalProps, 'open'>) {
  const t = useTranslations();
  const { question, ...asking } = useDiscardQuestion(onClose);
  const config = useMemo<CreatePodFormConfig>(
    () => ({
      scenario: ticketContext ? 'ticket' : 'workspace',
      context: ticketContext && { ticket: ticketContext },
      onSuccess: onCreated,
      onDone: onClose,
      onCancel: onClose,
    }),
    [ticketContext, onCreated, onClose],
  );
  return (
    <>
      <DialogContent
        aria-describedby={undefined}
        {...asking}
        onInteractOutside={(event) => event.preventDefault()}
        className="flex max-h-[90vh] flex-col"
      >
        <DialogHeader>
          <DialogTitle>{t('ide.createPod.title')}</DialogTitle>
        </DialogHeader>
        <CreatePodForm config={config} />
      </DialogContent>
      {question}
    </>
  );
}
