// Where the user tells the agent what to do, interrupts it, and chooses what it may do unasked.
import { SendHorizontal, Square } from 'lucide-react';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { IconButton } from '@/components/ui/IconButton.tsx';
import { fieldLook } from '@/components/ui/Input.tsx';
import { useFirstPress } from '@/components/ui/use-first-press.ts';
import { promptAgent, sendToAgent } from '@/lib/acp/acp-commands.ts';
import { useAcpSessionField, useAcpSessionStore } from '@/lib/acp/acp-session-store.ts';
import { textToSend } from '@/lib/drafts/draft-record.ts';
import { useDraftKey } from '@/lib/drafts/draft-storage.ts';
import {
  changeDraft,
  dropArrivedFrom,
  newestArrived,
  readDraft,
  sendFromDraft,
  useDraft,
} from '@/lib/drafts/message-drafts.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { relayPool } from '@/lib/relay/relay-pool.ts';
import { AcpPermissionModeSelector } from './AcpPermissionModeSelector.tsx';
import { newestPrompt, promptsOf } from './prompts-of-agent.ts';
import { usePromptFocus } from './use-prompt-focus.ts';

export interface AcpPromptInputProps {
  podKey: string;
  /** A new object each time the user chooses this pane to type into; undefined while another pane has the focus. */
  focusRequest: object | undefined;
}

export function AcpPromptInput({ podKey, focusRequest }: AcpPromptInputProps) {
  const t = useTranslations('acp.promptInput');
  const composer = useTranslations('channels.composer');
  const isBusy = useAcpSessionField(
    podKey,
    ({ state }) => state === 'processing' || state === 'waiting_permission',
  );
  const place = useDraftKey('agent-prompts', podKey);
  const draft = useDraft(place);
  const { text } = draft;
  const box = usePromptFocus(focusRequest);
  const [isNotConnected, setNotConnected] = useState(false);
  /** Send and Cancel stand in the same place. */
  const isMeant = useFirstPress();

  useEffect(() => {
    const drop = () => {
      // These prompts have arrived; only their confirmation was lost.
      if (dropArrivedFrom(place, () => promptsOf(podKey) ?? []).size > 0) setNotConnected(false);
    };
    drop();
    return useAcpSessionStore.subscribe(drop);
  }, [place, podKey]);

  const send = async () => {
    // A pressed button has the focus, and is disabled once the text is gone.
    box.current?.focus();
    const typed = textToSend(readDraft(place));
    if (!typed.trim()) return;
    // Without a connection the text stays in the box.
    if (!relayPool.isConnected(podKey)) {
      setNotConnected(true);
      return;
    }
    setNotConnected(false);
    const after = newestPrompt(place, podKey);
    const deliver = async () => {
      await promptAgent(podKey, typed);
      // A busy agent shows the prompt only when it gets to it.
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
    // Enter during input-method composition ends the composition.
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
            // The primary colour marks the next action; several panes may be open.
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
