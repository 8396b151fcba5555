// Invites a new member by e-mail.
import { type FormEvent, type ReactNode, useId } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import type { Translator } from '@/lib/i18n/translations.tsx';
import { FailureText } from '../FailureText.tsx';
import { inviteRefusal, type MembersFailure } from './invite-refusal.ts';
import { type GivenRole, RoleSelect } from './RoleSelect.tsx';

/**
 * Asks for an e-mail address and a role and sends them as an invitation through `onInvite`.
 * `useDialogForm` keeps the values, the saving state and the failure. A failure is translated into
 * a refusal, which supplies both the message in the notice and the button that `wayOn` may put
 * beside it. One that arrives after closing goes to `showLateFailure` instead, as the notice here
 * is gone by then.
 */
export interface InviteDialogProps {
  /** Rejects when the service refuses. */
  onInvite: (email: string, role: GivenRole, draftId: string) => Promise<void>;
  /** Shows a refusal that arrives after the dialog was closed. */
  showLateFailure: (error: unknown) => boolean;
  /** A button that leads to the remedy, such as more seats. */
  wayOn: (failure: MembersFailure | undefined) => ReactNode;
  onClose: () => void;
  t: Translator;
}

/**
 * The type is written out because 'member' would otherwise be inferred as a plain string and not
 * fit `GivenRole`.
 */
const EMPTY: { email: string; role: GivenRole } = { email: '', role: 'member' };

/** Only its buttons close it, so that a press beside it discards nothing. */
export function InviteDialog({ onInvite, showLateFailure, wayOn, onClose, t }: InviteDialogProps) {
  const ids = useId();
  const text = (key: string) => t(`settings.members.inviteDialog.${key}`);
  // What isn't named here stays together in `form`: the failure, its cause and `save`.
  const { values, change, saving, ...form } = useDialogForm({
    name: 'invitation',
    initial: EMPTY,
    failedText: t('settings.members.failedToInvite'),
    logLabel: 'Failed to invite member:',
    showLateFailure,
    onClose,
  });
  const { email, role } = values;
  // Worked out anew at each render and undefined while there is no failure. The notice is then
  // empty, and `wayOn` must cope with undefined.
  const refusal = form.failure === undefined ? undefined : inviteRefusal(form.cause);

  // Without `preventDefault` the browser would submit the form itself and load the page anew,
  // losing what was typed.
  const invite = (event: FormEvent) => {
    event.preventDefault();
    // An empty address sends nothing, in step with the disabled submit button. Anything else goes
    // out as typed, and a malformed address comes back as a refusal. The draft id goes with the
    // invitation, so that `onInvite` can tell which draft it belongs to.
    if (email) void form.save((draftId) => onInvite(email, role, draftId));
  };

  return (
    <Dialog open>
      <DialogContent title={text('title')}>
        {/* The service validates the address. */}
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
            <Notice actions={wayOn(refusal)}>
              {refusal && (
                <FailureText text={t(`settings.members.${refusal.text}`)} cause={refusal.cause} t={t} />
              )}
            </Notice>
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={onClose}>
              {text('cancel')}
            </Button>
            <Button type="submit" loading={saving} disabled={!email}>
              {text(saving ? 'inviting' : 'sendInvite')}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
