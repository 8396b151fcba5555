// Where the user tells the agent what to do, interrupts it, and chooses what it may do unasked.
import { SendHorizontal, Square } from 'lucide-react';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { fieldLook } from '@/components/ui/Input.tsx';
import { useFirstPress } from '@/components/ui/use-first-press.ts';
import { promptAgent, sendToAgent } from '@/lib/acp/acp-commands.ts';
import { useAcpSessionField, useAcpSessionStore } from '@/lib/acp/acp-session-store.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { typedText } from '@/lib/saved-text/draft-record.ts';
import {
  changeDraft,
  dropArrivedFrom,
  newestArrived,
  readDraft,
  sendFromDraft,
  useDraft,
} from '@/lib/saved-text/drafts.ts';
import { useUnsentPlace } from '@/lib/saved-text/unsent-texts.ts';
import { AcpPermissionModeSelector } from './AcpPermissionModeSelector.tsx';
import { newestPrompt, promptsOf } from './prompts-of-agent.ts';
import { usePromptFocus } from './use-prompt-focus.ts';

export interface AcpPromptInputProps {
  podKey: string;
  /** Another object whenever a person chooses the pane to type into; nothing while others have the keys. */
  keyboard: object | undefined;
}

export function AcpPromptInput({ podKey, keyboard }: AcpPromptInputProps) {
  const t = useTranslations('acp.promptInput');
  const composer = useTranslations('channels.composer');
  const isBusy = useAcpSessionField(
    podKey,
    ({ state }) => state === 'processing' || state === 'waiting_permission',
  );
  const place = useUnsentPlace('agent-prompts', podKey);
  const draft = useDraft(place);
  const { text } = draft;
  const box = usePromptFocus(keyboard);
  const [isNotConnected, setNotConnected] = useState(false);
  /** Either button takes the place of the other. */
  const isMeant = useFirstPress();

  useEffect(() => {
    const drop = () => {
      // Only the confirmation was lost.
      if (dropArrivedFrom(place, () => promptsOf(podKey) ?? []).size > 0) setNotConnected(false);
    };
    drop();
    return useAcpSessionStore.subscribe(drop);
  }, [place, podKey]);

  const send = async () => {
    // The button may have been pressed, and rests until there is a text again.
    box.current?.focus();
    const typed = typedText(readDraft(place));
    if (!typed.trim()) return;
    // Without a connection the text doesn't even leave the box.
    if (!relayPool.isConnected(podKey)) {
      setNotConnected(true);
      return;
    }
    setNotConnected(false);
    const after = newestPrompt(place, podKey);
    const deliver = async () => {
      await promptAgent(podKey, typed);
      // An agent that is busy takes it up, and shows it, later.
      return after === undefined ? undefined : Math.max(after, newestArrived(place)) + 1;
    };
    try {
      await sendFromDraft(place, { text: typed, after }, deliver, () => promptsOf(podKey) ?? []);
    } catch {
      setNotConnected(true);
    }
  };

  const cancel = async () => {
    box.current?.focus();
    setNotConnected(!(await sendToAgent(podKey, { type: 'interrupt' })));
  };

  const sendOnEnter = (event: KeyboardEvent) => {
    // An Enter that ends the composition of a character belongs to the input method.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void send();
  };

  return (
    <div className="shrink-0 border-t p-2">
      {isNotConnected && (
        <p role="alert" className="mb-1.5 px-1 text-destructive text-xs">
          {t('notConnected')}
        </p>
      )}
      {/* In a narrow pane the text has a line of its own, unless the pane is low as well. */}
      <div className="flex flex-wrap items-center justify-between gap-2">
        <AcpPermissionModeSelector podKey={podKey} />
        <textarea
          ref={box}
          data-prompt
          rows={1}
          value={text}
          onChange={(event) => {
            changeDraft(place, { text: event.target.value }, draft);
            setNotConnected(false);
          }}
          onKeyDown={sendOnEnter}
          placeholder={t('placeholder')}
          aria-label={t('placeholder')}
          className={cn(
            fieldLook,
            'h-9 min-w-0 flex-1 resize-none px-3 py-[7px] text-sm [scrollbar-width:none] placeholder:truncate @max-[280px]:not-low:-order-1 @max-[280px]:not-low:basis-full',
          )}
        />
        {isBusy ? (
          <IconButton
            label={t('cancel')}
            side="top"
            variant="destructive"
            onClick={(event) => isMeant(event, 'cancel') && void cancel()}
            className="size-9 text-destructive-foreground"
          >
            <Square className="size-3.5 fill-current" />
          </IconButton>
        ) : (
          <IconButton
            label={composer('send')}
            shortcut="enter"
            side="top"
            // One pane at most asks for the next press.
            variant={text.trim() ? 'default' : 'outline'}
            disabled={!text.trim()}
            onClick={(event) => isMeant(event, 'send') && void send()}
            className={cn('size-9', text.trim() && 'text-primary-foreground')}
          >
            <SendHorizontal />
          </IconButton>
        )}
      </div>
    </div>
  );
}
