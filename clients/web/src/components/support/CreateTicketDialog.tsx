// Creates a support ticket for the operators of the service. The ticket opens once it is created and has all its files.
import { Upload } from 'lucide-react';
import { type FormEvent, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { focusFirstEmpty } from '@/components/ui/focus-first-empty.ts';
import { Input } from '@/components/ui/Input.tsx';
import { NativeSelect } from '@/components/ui/NativeSelect.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useRouter } from '@/lib/navigation/navigation.ts';
import { FileButton, PendingFileChips } from './PendingFileChips.tsx';
import { categories, priorities } from './ticket-values.ts';
import { useNewSupportTicket } from './use-new-support-ticket.ts';

/**
 * Shows the form for a new ticket, whose fields, files and progress are held by
 * `useNewSupportTicket`. A submit with both texts filled in goes to that hook, which reports back
 * through `onCreated` and `onDone`; the latter closes the dialog and opens the ticket's page.
 * Giving up goes through `leave` instead, which discards the form first. Once the ticket is
 * created, its fields and selects are locked, while files can still be added or removed between
 * attempts.
 */
export interface CreateTicketDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Called when the ticket is created, perhaps still without its files. */
  onCreated?: () => void;
}

/** Closing the dialog discards the form. Leaving the screen or the window with the dialog open keeps it. */
export function CreateTicketDialog({ open, ...rest }: CreateTicketDialogProps) {
  // Each opening mounts a new OpenDialog, so no component state carries over from the last one;
  // what lasts must come from the ticket's hook.
  return open ? <OpenDialog {...rest} /> : null;
}

function OpenDialog({ onOpenChange, onCreated }: Omit<CreateTicketDialogProps, 'open'>) {
  const t = useTranslations();
  const router = useRouter();
  const ids = useId();
  const ticket = useNewSupportTicket({
    onCreated: () => onCreated?.(),
    // Closes without `leave`, which would discard the form and does nothing during a save.
    onDone(ticketId) {
      onOpenChange(false);
      // Without an id there is no page to go to, so the dialog just closes.
      if (ticketId !== undefined) router.push(`/support/${ticketId}`);
    },
  });
  const { form, change, isCreated, saving } = ticket;
  const { title, category, priority, content } = form;
  const text = (key: string) => t(`support.${key}`);
  const leave = () => {
    // The dialog's own request to close and the Cancel button both end here, so neither can
    // interrupt a save.
    if (saving) return;
    // Must be called explicitly: closing by itself only unmounts the form, and does not tell the
    // hook that it was given up.
    ticket.discard();
    onOpenChange(false);
  };
  // Only the title and the content count as something to lose; a changed category or chosen files
  // alone do not. The texts are not trimmed here, so a single space already counts, although
  // `submit` treats it as empty. The Cancel button calls `leave` directly.
  const { question, ...asking } = useDiscardQuestion(leave, title !== '' || content !== '');

  const submit = (event: FormEvent<HTMLFormElement>) => {
    // Otherwise the browser would send the form itself and load a new page.
    event.preventDefault();
    // Enter in a field can submit the form too, so this does not rely on the state of the button.
    if (saving) return;
    // The form has `noValidate`, so the browser checks nothing and this decides. A title of three
    // spaces trims to '' and leads to the message below.
    if (title.trim() && content.trim()) return void ticket.submit();
    ticket.setFailure(text('validation.required'));
    // React sets `currentTarget` only while the handler runs, so the form has to be read here and
    // not after a wait.
    focusFirstEmpty(event.currentTarget);
  };

  return (
    <Dialog open onOpenChange={leave}>
      <DialogContent
        title={text('create')}
        description={text('createDescription')}
        {...asking}
        // A click outside must not discard the form.
        onInteractOutside={(event) => event.preventDefault()}
      >
        <form noValidate onSubmit={submit}>
          <DialogBody className="flex flex-col gap-4">
            <FormField label={text('fields.title')} htmlFor={`${ids}-title`}>
              <Input
                id={`${ids}-title`}
                autoFocus
                maxLength={255}
                value={title}
                disabled={isCreated}
                placeholder={text('fields.titlePlaceholder')}
                onChange={(event) => change({ title: event.target.value })}
              />
            </FormField>
            <div className="grid grid-cols-2 gap-4">
              <ValueSelect
                name="category"
                values={categories}
                value={category}
                disabled={isCreated}
                onChange={(value) => change({ category: value })}
              />
              <ValueSelect
                name="priority"
                values={priorities}
                value={priority}
                disabled={isCreated}
                onChange={(value) => change({ priority: value })}
              />
            </div>
            <FormField label={text('fields.content')} htmlFor={`${ids}-content`}>
              <Textarea
                id={`${ids}-content`}
                rows={5}
                value={content}
                disabled={isCreated}
                placeholder={text('fields.contentPlaceholder')}
                onChange={(event) => change({ content: event.target.value })}
              />
            </FormField>
            <FormField label={text('fields.attachments')}>
              <PendingFileChips files={ticket.files} onRemove={ticket.removeFile} disabled={saving} />
              <FileButton
                onChoose={ticket.addFiles}
                variant="outline"
                disabled={saving}
                className="w-full border-dashed"
              >
                <Upload />
                {text('fields.addFiles')}
              </FileButton>
            </FormField>
            <Notice>{ticket.failure}</Notice>
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" disabled={saving} onClick={leave}>
              {text('cancel')}
            </Button>
            <Button type="submit" loading={saving}>
              {text(saving ? 'submitting' : 'submit')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
      {question}
    </Dialog>
  );
}

/**
 * `name` picks the texts as well: 'category' gives the label `fields.category`, and each option is
 * `category.` followed by its value. A new entry in `values` therefore needs a translation of its
 * own.
 */
interface ValueSelectProps {
  name: 'category' | 'priority';
  values: readonly string[];
  value: string;
  disabled: boolean;
  onChange: (value: string) => void;
}

/**
 * Keeps no choice of its own: the select shows `value`, and a change becomes visible once the
 * parent passes the new one back.
 */
function ValueSelect({ name, values, value, disabled, onChange }: ValueSelectProps) {
  const t = useTranslations('support');
  // The dialog renders this twice, so each needs its own id for its label to point to the right
  // select.
  const id = useId();
  return (
    <FormField label={t(`fields.${name}`)} htmlFor={id}>
      <NativeSelect
        id={id}
        value={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.value)}
      >
        {values.map((option) => (
          <option key={option} value={option}>
            {t(`${name}.${option}`)}
          </option>
        ))}
      </NativeSelect>
    </FormField>
  );
}
