// The dialogs that add and edit a named set of variables: its name, its description, and its content.
import { type FormEvent, type ReactNode, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import type { EnvProfile, ProfileInput } from '@/lib/agents/env-profiles.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';

export interface ProfileDialogTexts {
  title: string;
  about: string;
  name: string;
  namePlaceholder: string;
  description: string;
  descriptionPlaceholder: string;
  /** What it says when saving failed. */
  failed: string;
}

export interface ProfileDialogProps<Content> {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** The kind of the set and its agent. */
  kind: string;
  editing: EnvProfile | undefined;
  /** Rejects when it could not be saved: the dialog then says so and stays. */
  onSubmit: (input: ProfileInput, editing: EnvProfile | undefined) => Promise<void>;
  texts: ProfileDialogTexts;
  logLabel: string;
  /** The initial content: all fields but the name and the description. */
  initial: (editing: EnvProfile | undefined) => Content;
  /** Whether it can't be saved as it is. */
  isInvalid: (content: Content) => boolean;
  dataOf: (content: Content, editing: EnvProfile | undefined) => ProfileInput['data'];
  fields: (
    content: Content,
    onChange: (content: Content) => void,
    editing: EnvProfile | undefined,
  ) => ReactNode;
  t: Translator;
}

export function ProfileDialog<Content>({ open, ...form }: ProfileDialogProps<Content>) {
  return (
    <Dialog open={open} onOpenChange={form.onOpenChange}>
      {/* By id: when the list is fetched again behind the dialog, the same profile is another object. */}
      {open && <ProfileForm key={form.editing?.id} {...form} />}
    </Dialog>
  );
}

function ProfileForm<Content>(props: Omit<ProfileDialogProps<Content>, 'open'>) {
  const { onOpenChange, onSubmit, texts, t } = props;
  const close = () => onOpenChange(false);
  const form = useDialogForm({
    name: `${props.kind} ${props.editing?.id ?? ''}`,
    initial: () => ({
      name: props.editing?.name ?? '',
      description: props.editing?.description ?? '',
      // One field: changes are told from the set as it was when editing began.
      held: { editing: props.editing, content: props.initial(props.editing) },
    }),
    failedText: texts.failed,
    logLabel: props.logLabel,
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose: close,
  });
  const { change } = form;
  const { name, description } = form.values;
  const { editing, content } = form.values.held;
  const { question, ...asking } = useDiscardQuestion(close);
  const ids = useId();
  const canSave = name.trim() !== '' && !props.isInvalid(content);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!canSave) return;
    const input = { name, description, data: props.dataOf(content, editing) };
    void form.save(() => onSubmit(input, editing));
  };
  return (
    <>
      <DialogContent title={texts.title} description={texts.about} {...asking}>
        <form noValidate onSubmit={submit}>
          <DialogBody className="flex flex-col gap-4">
            {form.failure && (
              <Notice>
                {form.failure}
                {form.reason && <p className="text-xs">{form.reason}</p>}
              </Notice>
            )}
            <FormField label={texts.name} htmlFor={`${ids}-name`}>
              <Input
                id={`${ids}-name`}
                autoFocus
                value={name}
                placeholder={texts.namePlaceholder}
                onChange={(event) => change({ name: event.target.value })}
              />
            </FormField>
            <FormField label={texts.description} htmlFor={`${ids}-description`}>
              <Textarea
                id={`${ids}-description`}
                rows={2}
                value={description}
                placeholder={texts.descriptionPlaceholder}
                onChange={(event) => change({ description: event.target.value })}
              />
            </FormField>
            {props.fields(content, (next) => change({ held: { editing, content: next } }), editing)}
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={close}>
              {t('common.cancel')}
            </Button>
            <Button type="submit" loading={form.saving} disabled={!canSave}>
              {t(form.saving ? 'common.saving' : editing ? 'common.save' : 'common.create')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
      {question}
    </>
  );
}
