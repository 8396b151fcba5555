// Searches the messages of a channel. Picking a result scrolls the conversation to it.
import type { CachedChannelMessage } from '@corvantile/state/channel/channel-records.ts';
import { MessagesSquare } from 'lucide-react';
import { useState } from 'react';
import { followArrowKeys } from '@/components/ui/arrow-keys.ts';
import { cn } from '@/components/ui/class-names.ts';
import { Dialog, DialogBody, DialogContent } from '@/components/ui/Dialog.tsx';
import { EmptyState } from '@/components/ui/EmptyState.tsx';
import { ErrorState } from '@/components/ui/ErrorState.tsx';
import { rowLook } from '@/components/ui/row-look.ts';
import { SearchField } from '@/components/ui/SearchField.tsx';
import { SkeletonRows } from '@/components/ui/Skeleton.tsx';
import { useAsyncData } from '@/components/ui/use-async-data.ts';
import { useDebounced } from '@/components/ui/use-debounced.ts';
import { wrappedText } from '@/components/ui/wrapped-text.tsx';
import { channelApi } from '@/lib/channels/channel-client.ts';
import { getLocalizedErrorMessage } from '@/lib/errors/api-error.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { transformMessage } from './channel-message-view.ts';
import { useSenderName } from './sender-name.ts';

/**
 * Typing has to pause this long before a search starts, so that a quickly typed word costs one
 * request and not one for each letter.
 */
const DEBOUNCE_MS = 300;

export interface MessageSearchDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  channelId: number;
  channelName: string;
  /**
   * Called one animation frame after onOpenChange(false), so the owner has already been told to
   * close the dialog.
   */
  onPick: (messageId: number) => void;
}

/**
 * The rest parameter gathers channelId and channelName. The state of the search lives in the inner
 * component and not here, because this one may stay mounted while the dialog is closed.
 */
export function MessageSearchDialog({ open, onOpenChange, onPick, ...channel }: MessageSearchDialogProps) {
  const t = useTranslations('channels.search');
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent title={t('titleFor', { channel: channel.channelName })} className="max-w-2xl">
        <Search
          channelId={channel.channelId}
          onPick={(messageId) => {
            onOpenChange(false);
            // The closing dialog first returns the focus to the conversation, which may scroll it.
            requestAnimationFrame(() => onPick(messageId));
          }}
        />
      </DialogContent>
    </Dialog>
  );
}

/** Mounted while the dialog is open, so each search starts empty. */
function Search({ channelId, onPick }: { channelId: number; onPick: (messageId: number) => void }) {
  const t = useTranslations();
  const [typed, setTyped] = useState('');
  // Spaces at the ends don't count: a field with nothing but spaces searches for nothing, and a
  // space typed after a word doesn't start another request.
  const wanted = typed.trim();
  // Lags behind wanted while the user types. Comparing the two tells whether the state of the
  // search belongs to the text in the field.
  const query = useDebounced(wanted, DEBOUNCE_MS);
  // The query is returned together with its hits because keepPreviousData leaves older data in
  // place. Without it, nobody could tell which query the hits answer.
  const search = useAsyncData(
    async () => ({ query, hits: (await channelApi.searchMessages(channelId, query)).messages }),
    [channelId, query],
    { enabled: query !== '', keepPreviousData: true },
  );
  // An error is shown only for the text it belongs to. If "ab" has failed and the user types
  // "abc", wanted is "abc" while query is still "ab", so the error disappears at once.
  const failure = wanted === query ? search.error : undefined;
  /** The results of the previous query are shown until the next ones are there. */
  const hits = failure ? undefined : search.data?.hits;
  // Everything in the list depends on wanted, so clearing the field empties the list at once,
  // although query and the old data are still there. The empty state also needs an answer to
  // exactly this text: if "xyz" found nothing and the user shortens it to "xy", hits is still an
  // empty list, but nothing is claimed about "xy" until its own answer arrives.
  return (
    <DialogBody className="pb-6" onKeyDown={(event) => followArrowKeys(event, 'button[data-hit]')}>
      <SearchField
        autoFocus
        value={typed}
        onValueChange={setTyped}
        placeholder={t('channels.search.placeholder')}
      />
      <div className="mt-2 h-[55vh] max-h-96 overflow-y-auto">
        {wanted && !hits && !failure && <SkeletonRows rowClassName="h-14" />}
        {wanted && failure && (
          <ErrorState
            size="compact"
            title={getLocalizedErrorMessage(failure, t, t('common.error'))}
            onRetry={search.refetch}
          />
        )}
        {wanted && search.data?.query === wanted && hits?.length === 0 && (
          <EmptyState
            size="compact"
            icon={<MessagesSquare strokeWidth={1.5} />}
            title={t('channels.search.empty')}
          />
        )}
        {wanted && hits?.map((hit) => <Hit key={hit.id} message={hit} onPick={() => onPick(hit.id)} />)}
      </div>
    </DialogBody>
  );
}

/**
 * A component of its own because useSenderName is a hook and can't be called in a loop over the
 * hits. The data-hit attribute is what the arrow keys look for in the dialog body, so it must stay
 * on the button.
 */
function Hit({ message, onPick }: { message: CachedChannelMessage; onPick: () => void }) {
  // Hits come as cached records with names such as created_at, whereas the hook takes the view of
  // a message that the conversation uses.
  const sender = useSenderName(transformMessage(message));
  return (
    <button
      type="button"
      data-hit
      onClick={onPick}
      className={cn(rowLook, 'h-auto w-full flex-col items-stretch gap-0 py-2')}
    >
      <span className="flex items-baseline gap-2">
        <span className="truncate font-semibold">{sender}</span>
        <time dateTime={message.created_at} className="shrink-0 text-muted-foreground text-xs">
          {new Date(message.created_at).toLocaleString()}
        </time>
      </span>
      <span className="line-clamp-2 break-words">{wrappedText(message.body)}</span>
    </button>
  );
}
