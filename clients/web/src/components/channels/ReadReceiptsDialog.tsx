// Shows who has read one of the user's messages.
import { Dialog, DialogBody, DialogContent } from '@/components/ui/Dialog.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { nameOfPerson, useOrganizationMembers } from '@/lib/account/organization-members.ts';
import { getMessageReadBy } from '@/lib/channels/channel-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { currentOrgSlug } from '@/lib/session/auth-store.ts';

/** There are no events about read messages. */
const POLL_MS = 3000;

export interface ReadReceiptsDialogProps {
  channelId: number;
  messageId: number;
  onClose: () => void;
}

/**
 * Open for as long as it is mounted, since the dialog's open property is fixed. Closing it only
 * calls onClose, and the owner then has to unmount it.
 */
export function ReadReceiptsDialog({ channelId, messageId, onClose }: ReadReceiptsDialogProps) {
  const t = useTranslations();
  const { members } = useOrganizationMembers();
  // Asks again every 3 seconds, so new readers appear while the dialog is open. The previous list
  // stays in place meanwhile, which keeps the dialog from falling back to the skeleton.
  const readers = useAsyncData(
    () => getMessageReadBy(currentOrgSlug(), channelId, messageId),
    [channelId, messageId],
    { keepPreviousData: true, renewal: { everyMs: POLL_MS } },
  );
  // Members are loaded independently of the readers, and a reader may not be among them. User 42
  // is then shown as "#42", and the name replaces it in the render after the member becomes known.
  const nameOf = (userId: number) => {
    const person = members.find(({ id }) => id === userId);
    return person ? nameOfPerson(person) : `#${userId}`;
  };
  // The title has no count until the first answer. Skeleton and error both require that there is
  // no data, so a failed renewal leaves the last known list on the screen. An empty list is an
  // answer too and gets its own text.
  return (
    <Dialog open onOpenChange={onClose}>
      <DialogContent
        title={
          readers.data
            ? t('channels.messages.readByTitle', { count: readers.data.length })
            : t('channels.messages.readBy')
        }
        className="max-w-xs"
      >
        <DialogBody className="max-h-64 overflow-y-auto pb-6">
          {!readers.data && !readers.error && <SkeletonRows rows={3} />}
          {!readers.data && readers.error && (
            <ErrorState
              size="compact"
              title={getLocalizedErrorMessage(readers.error, t, t('common.error'))}
              onRetry={readers.refetch}
            />
          )}
          {readers.data?.length === 0 && (
            <p className="text-muted-foreground">{t('channels.messages.readByNone')}</p>
          )}
          <ul>
            {readers.data?.map((userId) => (
              <li key={userId} className="flex h-8 items-center">
                <span className="truncate">{nameOf(userId)}</span>
              </li>
            ))}
          </ul>
        </DialogBody>
      </DialogContent>
    </Dialog>
  );
}
