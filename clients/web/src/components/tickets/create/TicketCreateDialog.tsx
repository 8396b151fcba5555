// The dialog that creates a ticket or a sub-ticket. The form keeps its values until it is sent or cancelled.
import { useId } from 'react';
import { LazyBlockEditor } from '@/components/block-editor/LazyBlockEditor.tsx';
import { Button } from '@/components/ui/Button.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { focusFirstEmpty } from '@/components/ui/focus-first-empty.ts';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import {
  ResponsiveDialog,
  ResponsiveDialogBody,
  ResponsiveDialogContent,
  ResponsiveDialogFooter,
  ResponsiveDialogHeader,
  ResponsiveDialogTitle,
} from '@/components/ui/ResponsiveDialog.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentOrg } from '@/lib/session/auth-store.ts';
import { AssigneeSelect } from './AssigneeSelect.tsx';
import { NoRepositoriesHint } from './NoRepositoriesHint.tsx';
import { RepositorySelect } from './RepositorySelect.tsx';
import { useNewTicket } from './use-new-ticket.ts';

/**
 * Draws the form for a new ticket and leaves its values, checks and sending to useNewTicket. Each
 * field reports its change to the hook, which stores it and returns the new form. Submitting
 * either shows what is missing and moves the focus there, or sends the ticket, after which the
 * hook calls onCreated and then closes the dialog through onDone. Closing keeps the draft;
 * cancelling clears it first.
 */
export interface TicketCreateDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onCreated?: (id: number, slug: string) => void;
  parentTicketSlug?: string;
}

/** The form belongs to an organisation: another one has a form of its own. */
export function TicketCreateDialog(props: TicketCreateDialogProps) {
  // When the slug changes, React discards the old component with its state, such as a shown
  // failure, and mounts a new one. Without the key the failure of one organisation would stay
  // visible in the next.
  return <DialogOfOrganization key={useCurrentOrg()?.slug} {...props} />;
}

/**
 * Holds the hook above the dialog's content, so its state doesn't depend on whether that content
 * is mounted. A parent slug turns the form into one for a sub-ticket, with a draft of its own.
 */
function DialogOfOrganization({ open, onOpenChange, onCreated, parentTicketSlug }: TicketCreateDialogProps) {
  const t = useTranslations();
  // Prefix for the field ids, so that labels find their inputs even if two of these dialogs are on
  // the page.
  const id = useId();
  // Doesn't touch the draft: whoever opens the dialog again finds the values as they were.
  const close = () => onOpenChange(false);
  // The hook reads these options anew at each render, so inline functions are fine here, and a
  // reply that comes late still calls the current ones.
  const { form, missing, change, clear, submit, saving, failure } = useNewTicket({
    isOpen: open,
    parentTicketSlug,
    onCreated,
    onDone: close,
  });
  return (
    <ResponsiveDialog open={open} onOpenChange={onOpenChange}>
      <ResponsiveDialogContent className="max-w-2xl">
        <ResponsiveDialogHeader onClose={close}>
          <ResponsiveDialogTitle>
            {t(parentTicketSlug ? 'tickets.createDialog.createSubTicket' : 'tickets.createDialog.title')}
          </ResponsiveDialogTitle>
        </ResponsiveDialogHeader>
        <form
          onSubmit={(event) => {
            // Otherwise the browser would send the form itself and load the page anew.
            event.preventDefault();
            // Not awaited, because event.currentTarget is only set while the handler runs and the
            // next line needs it.
            void submit();
            // This is the value of the current render, the same that submit has just checked. If a
            // field is missing, submit has sent nothing and only set the failure text.
            if (missing) focusFirstEmpty(event.currentTarget);
          }}
        >
          <ResponsiveDialogBody className="flex flex-col gap-4">
            <FormField label={t('tickets.createDialog.titleLabel')} htmlFor={`${id}-title`} required>
              <Input
                autoFocus
                aria-required
                id={`${id}-title`}
                value={form.title}
                onChange={(event) => change({ title: event.target.value })}
                placeholder={t('tickets.createDialog.titlePlaceholder')}
              />
            </FormField>
            <FormField label={t('tickets.createDialog.repository')} htmlFor={`${id}-repository`} required>
              <RepositorySelect
                required
                id={`${id}-repository`}
                value={form.repositoryId}
                onChange={(repositoryId) => change({ repositoryId })}
                placeholder={t('tickets.createDialog.selectRepository')}
              />
              <NoRepositoriesHint />
            </FormField>
            <FormField label={t('tickets.detail.assignees')} htmlFor={`${id}-assignees`}>
              <AssigneeSelect
                id={`${id}-assignees`}
                value={form.assigneeIds}
                onChange={(assigneeIds) => change({ assigneeIds })}
              />
            </FormField>
            <FormField label={t('tickets.createDialog.content')}>
              <div className="focus-ring min-h-25 rounded-md border border-input py-2 has-[[contenteditable]:focus]:outline-solid md:min-h-37">
                <LazyBlockEditor
                  label={t('tickets.createDialog.content')}
                  initialContent={form.content}
                  onChange={(content) => change({ content })}
                />
              </div>
            </FormField>
          </ResponsiveDialogBody>
          <ResponsiveDialogFooter>
            {/* Beside the buttons, where the dialog needn't grow for it. */}
            <Notice className="min-w-0 py-1.5 md:mr-auto">{failure}</Notice>
            <Button
              type="button"
              variant="outline"
              disabled={saving}
              onClick={() => {
                // Removes the stored draft and the failure text before closing. The close button
                // in the header skips this step, which is why it keeps the form.
                clear();
                close();
              }}
            >
              {t('common.cancel')}
            </Button>
            <Button type="submit" loading={saving}>
              {t('tickets.createDialog.submit')}
            </Button>
          </ResponsiveDialogFooter>
        </form>
      </ResponsiveDialogContent>
    </ResponsiveDialog>
  );
}
