// The settings of a channel: name, description, and archiving.
import type { CachedChannel } from '@corvantile/state/channel/channel-records.ts';
import { useId } from 'react';
import { toast } from 'sonner';
import { Button } from '@/components/ui/Button.tsx';
import { Dialog, DialogBody, DialogContent, DialogFooter } from '@/components/ui/Dialog.tsx';
import { FormField } from '@/components/ui/FormField.tsx';
import { Input } from '@/components/ui/Input.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@/components/ui/Tabs.tsx';
import { useSave } from '@/components/ui/use-save.ts';
import { useChannelStore } from '@/lib/channels/channel-store.ts';
import { useFormDraft } from '@/lib/drafts/form-draft.ts';
import { refusalReason } from '@/lib/errors/refusal-reason.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { changedFields } from '@/lib/requests/changed-fields.ts';

export interface ChannelSettingsDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  channel: CachedChannel;
}

/**
 * The form is keyed by the channel's id: another channel mounts it anew, so the tab, the running
 * state and the typed values of one channel can't carry over to the next.
 */
export function ChannelSettingsDialog({ open, onOpenChange, channel }: ChannelSettingsDialogProps) {
  const t = useTranslations('channels.settings');
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent title={t('title')} className="max-w-md">
        <Settings key={channel.id} channel={channel} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

interface SettingsProps {
  channel: CachedChannel;
  onClose: () => void;
}

/**
 * Edits go into a draft, and submitting sends them to the channel store through `run`, which
 * reports the outcome and closes the dialog. Archiving has its own tab and doesn't touch the
 * draft.
 */
function Settings({ channel, onClose }: SettingsProps) {
  const t = useTranslations('channels.settings');
  // Prefix for the ids that tie each label to its input; it keeps them unique on the page.
  const id = useId();
  // The state that the edits are compared with. A missing description becomes an empty string,
  // because the input needs a string to stay controlled.
  const saved = { name: channel.name, description: channel.description ?? '' };
  // The draft's key contains the channel's id, so each channel has a draft of its own.
  const { values, change, accept } = useFormDraft(`channel ${channel.id}`, saved);
  const { running, run } = useSettingsChange(onClose);
  const save = async () => {
    // The name is compared and sent without surrounding spaces: with "build" saved, typing " build
    // " yields the same name again. The description is taken as typed.
    const changes = changedFields(saved, { ...values, name: values.name.trim() });
    // Must come before `accept`: if the update rejects, the draft isn't accepted, and the error
    // goes on to `run`, which shows it.
    await useChannelStore.getState().updateChannel(channel.id, changes);
    accept();
  };
  return (
    <Tabs defaultValue="basic">
      <TabsList className="mx-6 mt-2">
        <TabsTrigger value="basic">{t('tabs.basic')}</TabsTrigger>
        <TabsTrigger value="archive">{t('tabs.archive')}</TabsTrigger>
      </TabsList>
      <TabsContent value="basic">
        <form
          onSubmit={(event) => {
            // Keeps the browser from submitting the form itself, which would reload the page.
            event.preventDefault();
            // The same test that disables the save button, so a name of only spaces is never sent.
            // The second and third arguments are translation keys, not texts.
            if (values.name.trim()) void run(save, 'saved', 'saveFailed');
          }}
        >
          <DialogBody className="flex flex-col gap-4">
            <FormField label={t('name')} htmlFor={`${id}-name`}>
              <Input
                autoFocus
                id={`${id}-name`}
                value={values.name}
                onChange={(event) => change({ name: event.target.value })}
              />
            </FormField>
            <FormField label={t('description')} htmlFor={`${id}-description`}>
              <Input
                id={`${id}-description`}
                value={values.description}
                onChange={(event) => change({ description: event.target.value })}
                placeholder={t('descriptionPlaceholder')}
              />
            </FormField>
          </DialogBody>
          <DialogFooter>
            <Button type="button" variant="outline" onClick={onClose}>
              {t('cancel')}
            </Button>
            <Button type="submit" loading={running} disabled={!values.name.trim()}>
              {t('save')}
            </Button>
          </DialogFooter>
        </form>
      </TabsContent>
      <TabsContent value="archive">
        <ArchiveSettings channel={channel} onClose={onClose} />
      </TabsContent>
    </Tabs>
  );
}

/** Runs a change and reports the outcome by a toast. After a success it closes the dialog, unless the user has closed it meanwhile. */
function useSettingsChange(onClose: () => void) {
  // Not narrowed to the settings' texts, because `refusalReason` gets this translator too. `done`
  // and `failed` are therefore completed to full keys here: 'saved' becomes
  // `channels.settings.saved`.
  const t = useTranslations();
  const { saving, save } = useSave<never>();
  const run = (work: () => Promise<unknown>, done: string, failed: string) =>
    save(
      async (turn) => {
        // If this throws, neither the success toast nor the closing happens, and the second
        // callback reports the error.
        await work();
        toast.success(t(`channels.settings.${done}`));
        if (turn.newest()) onClose();
      },
      (error) => void toast.error(refusalReason(error, t, t(`channels.settings.${failed}`))),
    );
  return { running: saving, run };
}

/**
 * Has its own `useSettingsChange`, so its button shows only its own progress and not that of
 * saving the form on the other tab.
 */
function ArchiveSettings({ channel: { id, is_archived: isArchived }, onClose }: SettingsProps) {
  const t = useTranslations('channels.settings');
  const { running, run } = useSettingsChange(onClose);
  const { archiveChannel, unarchiveChannel } = useChannelStore.getState();
  // The direction follows the channel's current state. Each direction has its own success text,
  // but both share the one for failure.
  const toggle = () =>
    isArchived
      ? run(() => unarchiveChannel(id), 'unarchived', 'archiveFailed')
      : run(() => archiveChannel(id), 'archived', 'archiveFailed');
  return (
    <DialogBody className="flex flex-col items-start gap-4 pb-6">
      <p className="text-muted-foreground">{t(isArchived ? 'unarchiveHint' : 'archiveHint')}</p>
      <Button variant={isArchived ? 'default' : 'destructive'} loading={running} onClick={toggle}>
        {t(isArchived ? 'unarchive' : 'archive')}
      </Button>
    </DialogBody>
  );
}
