// Everything that the agent waits for the user to answer.
import { TriangleAlert } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useFirstPress } from '@/components/ui/use-first-press.ts';
import { usePassFocusOn } from '@/components/workspace/pane-focus.ts';
import type { AcpPermissionRequest } from '@/lib/acp/acp-session.ts';
import { useTranslations } from '@/lib/i18n/translations.tsx';
import { AcpAskUserQuestion } from './AcpAskUserQuestion.tsx';
import { AcpToolPermissionCard } from './AcpToolPermissionCard.tsx';
import { type Respond, respondToAgent } from './respond-to-agent.ts';

export interface AcpPermissionDialogProps {
  podKey: string;
  requests: readonly AcpPermissionRequest[];
}

interface AnswerableProps {
  isMeant: ReturnType<typeof useFirstPress>;
  children: ReactNode;
}

/** A request that disappears once it is answered; the focus then moves to the prompt. */
function Answerable({ isMeant, children }: AnswerableProps) {
  return (
    <div
      ref={usePassFocusOn<HTMLDivElement>()}
      // The next request may move into the place of an answered one: the second half of a double click must not answer it.
      onClickCapture={(event) => {
        if (!isMeant(event, event.currentTarget)) event.stopPropagation();
      }}
    >
      {children}
    </div>
  );
}

export function AcpPermissionDialog({ podKey, requests }: AcpPermissionDialogProps) {
  const t = useTranslations('acp.permissionDialog');
  const [isNotConnected, setNotConnected] = useState(false);
  const isMeant = useFirstPress();
  const respond: Respond = async (...answer) => {
    const isSent = await respondToAgent(podKey, ...answer);
    setNotConnected(!isSent);
    return isSent;
  };
  return (
    <div className="flex max-h-[65%] flex-col gap-2 overflow-y-auto border-t bg-warning/10 p-2 low:max-h-none flat:shrink-0 flat:p-0 @max-[125px]:p-0.5">
      {isNotConnected && (
        <p role="alert" className="flex items-center gap-1.5 px-1 text-destructive text-xs">
          <TriangleAlert className="size-3.5 shrink-0" />
          {t('relayNotConnected')}
        </p>
      )}
      {requests.map((request) => {
        const Request = request.toolName === 'AskUserQuestion' ? AcpAskUserQuestion : AcpToolPermissionCard;
        return (
          <Answerable key={request.requestId} isMeant={isMeant}>
            <Request request={request} onRespond={respond} />
          </Answerable>
        );
      })}
    </div>
  );
}
