// Creates a channel. The caller closes the dialog and opens the new channel.
import { Globe, Lock } from 'lucide-react';
import { useId, useRef } from 'react';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { useDialogForm } from '@/components/ui/use-dialog-form.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { MemberSelector } from './MemberSelector.tsx';

export interface CreateChannelDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Reports the new channel's id. Nothing here calls `onOpenChange(false)` after a save, so a
   * caller that ignores this leaves the dialog standing.
   */
  onCreated: (channelId: number) => void;
}

/**
 * Holds no form state itself. The state lives in `ChannelForm`, inside the dialog's content, and
 * Cancel takes the same `onOpenChange` path that the dialog uses for itself.
 */
export default function CreateChannelDialog({ open, onOpenChange, onCreated }: CreateChannelDialogProps) {
  const t = useTranslations('channels.createDialog');
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent title={t('title')} className="max-w-md">
        <ChannelForm onCancel={() => onOpenChange(false)} onCreated={onCreated} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * The values as they were typed. Trimming and leaving out unused fields is left to `submit`, so
 * the inputs show exactly what the user entered.
 */
interface NewChannelForm {
  name: string;
  description: string;
  visibility: 'public' | 'private';
  /**
   * Switching to public changes only `visibility`, so a selection made earlier is still there when
   * the user switches back to private.
   */
  memberIds: number[];
}

/**
 * Defined outside the component, so each render passes the same object. A new form starts as
 * public, which is why the member selector isn't shown at first.
 */
const EMPTY: NewChannelForm = { name: '', description: '', visibility: 'public', memberIds: [] };

/**
 * Inputs write through `change`, `submit` turns the values into a request, and `form.save` runs
 * it. The id of the result travels through `createdId` to `onClose`, which hands it to the caller.
 */
function ChannelForm({ onCancel, onCreated }: { onCancel: () => void; onCreated: (id: number) => void }) {
  const t = useTranslations();
  // Prefix that ties each label to its input, and keeps the ids distinct if another form is
  // mounted.
  const id = useId();
  // Undefined if there is no current user. `MemberSelector` then leaves nobody out of its options.
  const currentUserId = useCurrentUser()?.id;
  // Carries the id from the save callback to `onClose`, which gets no arguments. A ref rather than
  // state, since nothing rendered depends on it and `onClose` has to read the value just written,
  // not one captured by an earlier render. The 0 only fills the place until a channel has been
  // created.
  const createdId = useRef(0);
  const form = useDialogForm({
    name: 'new-channel',
    initial: EMPTY,
    failedText: t('channels.createDialog.failed'),
    logLabel: 'Failed to create channel:',
    reasonOf: (error) => refusalReason(error, t, t('channels.createDialog.failed')),
    onClose: () => onCreated(createdId.current),
  });
  const { values, change, saving } = form;
  const { name, description, visibility, memberIds } = values;

  const submit = () => {
    // Enter in the name field calls `submit` without passing through the disabled button, so the
    // name has to be checked here too. A name of three spaces is trimmed to nothing and shows the
    // failure text instead of sending.
    if (!name.trim()) return form.setFailure(t('channels.createDialog.nameRequired'));
    // Built before the request starts, so typing during the save can't alter it. For example, the
    // name " ops ", a description of two spaces and the members [4, 7] of a public channel become
    // the name "ops", with both `description` and `memberIds` undefined.
    const input = {
      name: name.trim(),
      description: description.trim() || undefined,
      visibility,
      memberIds: visibility === 'private' ? memberIds : undefined,
    };
    // The id is stored inside the callback, before its promise is fulfilled, so whatever waits for
    // the save finds it in the ref. If `createChannel` rejects, the ref keeps its old value.
    void form.save(async (draftId) => {
      // `getState` reads the store at the moment of the call and doesn't subscribe the form to its
      // changes.
      const channel = await useChannelStore.getState().createChannel(input, draftId);
      createdId.current = channel.id;
    });
  };

  return (
    <>
      <DialogBody className="flex flex-col gap-4">
        <Notice>{form.reason || form.failure}</Notice>
        <FormField label={t('channels.createDialog.name')} htmlFor={`${id}-name`}>
          <Input
            autoFocus
            id={`${id}-name`}
            value={name}
            onChange={(event) => change({ name: event.target.value })}
            onKeyDown={(event) => {
              // While an input method is composing, as for Japanese, Enter accepts the suggested
              // text and must not create the channel.
              if (event.key === 'Enter' && !event.nativeEvent.isComposing) submit();
            }}
            placeholder={t('channels.createDialog.namePlaceholder')}
          />
        </FormField>
        <FormField
          label={t('channels.createDialog.description')}
          htmlFor={`${id}-description`}
          hint={t('channels.createDialog.descriptionHint')}
        >
          <Input
            id={`${id}-description`}
            value={description}
            onChange={(event) => change({ description: event.target.value })}
            placeholder={t('channels.createDialog.descriptionPlaceholder')}
          />
        </FormField>
        <FormField label={t('channels.createDialog.visibility')}>
          <SegmentedControl
            label={t('channels.createDialog.visibility')}
            value={visibility}
            onValueChange={(next) => change({ visibility: next })}
            options={[
              { value: 'public', label: t('channels.visibility.public'), icon: <Globe /> },
              { value: 'private', label: t('channels.visibility.private'), icon: <Lock /> },
            ]}
          />
        </FormField>
        {visibility === 'private' && (
          <FormField label={t('channels.members.available')}>
            <MemberSelector
              selectedIds={memberIds}
              onChange={(ids) => change({ memberIds: ids })}
              withoutId={currentUserId}
            />
          </FormField>
        )}
      </DialogBody>
      <DialogFooter>
        <Button type="button" variant="outline" onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <Button type="button" loading={saving} disabled={!name.trim()} onClick={submit}>
          {t('channels.sidebar.createChannel')}
        </Button>
      </DialogFooter>
    </>
  );
}
