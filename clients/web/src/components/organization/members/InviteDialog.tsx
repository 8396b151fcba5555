// Invites a person by e-mail. What was typed stays when the service refuses.
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useInterruptedForm } from '@/lib/drafts/interrupted-form.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { FailureText } from '../FailureText.tsx';
import type { MembersFailure } from './invite-refusal.ts';
import { type GivenRole, RoleSelect } from './RoleSelect.tsx';

export interface InviteDialogProps {
  /** Closes the dialog itself once the invitation is on its way, or gives what kept it from being sent. */
  onInvite: (email: string, role: GivenRole) => Promise<MembersFailure | undefined>;
  /** The button that leads to what helps. */
  wayOn: (failure: MembersFailure | undefined) => ReactNode;
  onClose: () => void;
  t: Translator;
}

interface Invitee {
  email: string;
  role: GivenRole;
}

const NOBODY: Invitee = { email: '', role: 'member' };

/** Closes by its buttons alone: a press beside it loses no address. */
export function InviteDialog({ onInvite, wayOn, onClose, t }: InviteDialogProps) {
  const ids = useId();
  const [{ email, role }, forget, setInvitee] = useInterruptedForm<Invitee>('invitation', () => NOBODY);
  const change = (fields: Partial<Invitee>) => setInvitee((invitee) => ({ ...invitee, ...fields }));
  const [inviting, setInviting] = useState(false);
  const [failure, setFailure] = useState<MembersFailure>();
  const text = (key: string) => t(`settings.members.inviteDialog.${key}`);

  const invite = async (event: FormEvent) => {
    event.preventDefault();
    if (!email || inviting) return;
    setInviting(true);
    setFailure(undefined);
    const refusal = await onInvite(email, role);
    if (!refusal) forget();
    setFailure(refusal);
    setInviting(false);
  };

  return (
    <Dialog open>
      <DialogContent title={text('title')}>
        {/* Which addresses are good, the service decides. */}
        <form noValidate onSubmit={invite}>
          <DialogBody className="flex flex-col gap-4">
            <FormField label={text('emailLabel')} htmlFor={`${ids}-email`}>
              <Input
                id={`${ids}-email`}
                type="email"
                autoFocus
                autoComplete="off"
                value={email}
                placeholder={text('emailPlaceholder')}
                onChange={(event) => change({ email: event.target.value })}
              />
            </FormField>
            <FormField label={text('roleLabel')} htmlFor={`${ids}-role`}>
              <RoleSelect id={`${ids}-role`} value={role} onChange={(next) => change({ role: next })} t={t} />
            </FormField>
            <Notice actions={wayOn(failure)}>
              {failure && (
                <FailureText text={t(`settings.members.${failure.text}`)} cause={failure.cause} t={t} />
              )}
            </Notice>
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={onClose}>
              {text('cancel')}
            </Button>
            <Button type="submit" loading={inviting} disabled={!email}>
              {text(inviting ? 'inviting' : 'sendInvite')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
