// Creates a channel. Its caller closes it, and shows what was created.
import { Globe, Lock } from 'lucide-react';
import { useId, useState } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Notice } from '@/components/ui/Notice.tsx';
import { SegmentedControl } from '@/components/ui/SegmentedControl.tsx';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { useCurrentUser } from '@/lib/session/auth-store.ts';
import { useLatestOnly } from '@/lib/session/latest-only.ts';
import { MemberSelector } from './MemberSelector.tsx';

export interface CreateChannelDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  onCreated: (channelId: number) => void;
}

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

/** Lives as long as the dialog is open: each opening begins anew. */
function ChannelForm({ onCancel, onCreated }: { onCancel: () => void; onCreated: (id: number) => void }) {
  const t = useTranslations();
  const id = useId();
  const currentUserId = useCurrentUser()?.id;
  const [name, setName] = useState('');
  const [description, setDescription] = useState('');
  const [visibility, setVisibility] = useState<'public' | 'private'>('public');
  const [memberIds, setMemberIds] = useState<number[]>([]);
  const [saving, setSaving] = useState(false);
  const [error, setError] = useState<string>();
  const requests = useLatestOnly();

  const submit = async () => {
    if (saving) return;
    if (!name.trim()) {
      setError(t('channels.createDialog.nameRequired'));
      return;
    }
    const turn = requests.start();
    setSaving(true);
    setError(undefined);
    try {
      const channel = await useChannelStore.getState().createChannel({
        name: name.trim(),
        description: description.trim() || undefined,
        visibility,
        memberIds: visibility === 'private' ? memberIds : undefined,
      });
      // Whoever closed the dialog meanwhile is somewhere else by now.
      if (turn.newest()) onCreated(channel.id);
    } catch (failure) {
      const reason = getLocalizedErrorMessage(failure, t, t('channels.createDialog.failed'));
      if (turn.newest()) setError(reason);
      else toast.error(t('channels.createDialog.failed'), { description: reason });
      setSaving(false);
    }
  };

  return (
    <>
      <DialogBody className="flex flex-col gap-4">
        <Notice>{error}</Notice>
        <FormField label={t('channels.createDialog.name')} htmlFor={`${id}-name`}>
          <Input
            autoFocus
            id={`${id}-name`}
            value={name}
            onChange={(event) => setName(event.target.value)}
            onKeyDown={(event) => {
              if (event.key === 'Enter' && !event.nativeEvent.isComposing) void submit();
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
            onChange={(event) => setDescription(event.target.value)}
            placeholder={t('channels.createDialog.descriptionPlaceholder')}
          />
        </FormField>
        <FormField label={t('channels.createDialog.visibility')}>
          <SegmentedControl
            label={t('channels.createDialog.visibility')}
            value={visibility}
            onValueChange={setVisibility}
            options={[
              { value: 'public', label: t('channels.visibility.public'), icon: <Globe /> },
              { value: 'private', label: t('channels.visibility.private'), icon: <Lock /> },
            ]}
          />
        </FormField>
        {visibility === 'private' && (
          <FormField label={t('channels.members.available')}>
            <MemberSelector selectedIds={memberIds} onChange={setMemberIds} withoutId={currentUserId} />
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
