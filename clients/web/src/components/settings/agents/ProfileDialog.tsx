// The dialogs that add and edit a named set of variables: its name, what it is for, and whatever it holds.
import { type FormEvent, type ReactNode, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { Textarea } from '@/components/ui/Textarea.tsx';
import { useDialogSave } from '@/components/ui/use-dialog-save.ts';
import { useDiscardQuestion } from '@/components/ui/use-discard-question.tsx';
import type { EnvProfile, ProfileInput } from '@/lib/agents/env-profiles.ts';
import { useInterruptedForm } from '@/lib/drafts/interrupted-form.ts';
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
  /** Of which kind the set is, and of which agent. */
  kind: string;
  editing: EnvProfile | undefined;
  /** Rejects when it could not be saved: the dialog then says so and stays. */
  onSubmit: (input: ProfileInput, editing: EnvProfile | undefined) => Promise<void>;
  texts: ProfileDialogTexts;
  logLabel: string;
  /** What is typed beside the name and the description. */
  initial: (editing: EnvProfile | undefined) => Content;
  /** Something in it has to be put right first. */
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
      {/* A list that is read again behind the dialog brings the same profile as another object. */}
      {open && <ProfileForm key={form.editing?.id} {...form} />}
    </Dialog>
  );
}

function ProfileForm<Content>(props: Omit<ProfileDialogProps<Content>, 'open'>) {
  const { onOpenChange, onSubmit, texts, t } = props;
  const [form, forget, setForm] = useInterruptedForm(`${props.kind} ${props.editing?.id ?? ''}`, () => ({
    name: props.editing?.name ?? '',
    description: props.editing?.description ?? '',
    // Together: what was changed is told from the set as it was when that began.
    held: { editing: props.editing, content: props.initial(props.editing) },
  }));
  const { name, description } = form;
  const { editing, content } = form.held;
  const change = (fields: Partial<typeof form>) => setForm((current) => ({ ...current, ...fields }));
  const close = () => onOpenChange(false);
  const state = useDialogSave({
    failedText: texts.failed,
    logLabel: props.logLabel,
    reasonOf: (error) => refusalReason(error, t, ''),
    onClose: close,
  });
  const { question, ...asking } = useDiscardQuestion(close);
  const ids = useId();
  const canSave = name.trim() !== '' && !props.isInvalid(content);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!canSave) return;
    const input = { name, description, data: props.dataOf(content, editing) };
    void state.save(async () => {
      await onSubmit(input, editing);
      forget();
    });
  };
  return (
    <>
      <DialogContent title={texts.title} description={texts.about} {...asking}>
        <form noValidate onSubmit={submit}>
          <DialogBody className="flex flex-col gap-4">
            {state.failure && (
              <Notice>
                {state.failure}
                {state.reason && <p className="text-xs">{state.reason}</p>}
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
            <Button type="submit" loading={state.saving} disabled={!canSave}>
              {t(state.saving ? 'common.saving' : editing ? 'common.save' : 'common.create')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
      {question}
    </>
  );
}
