// A question without options that could be shown: the user agrees or skips it.
import { CircleHelp } from 'lucide-react';
import { Button } from '@/components/ui/Button.tsx';
import type { AcpPermissionRequest } from '@/lib/acp/acp-session.ts';
import { showDirectionMarks } from './direction-marks.ts';
import type { Respond } from './respond-to-agent.ts';

/**
 * Shows the description of a request and two buttons, both of which answer through onRespond with
 * the request's id: OK passes true and Skip passes false. Nothing is remembered here, so the card
 * stays until the parent stops rendering it.
 */
export interface FallbackViewProps {
  request: AcpPermissionRequest;
  onRespond: Respond;
}

/**
 * Only the id and the description are taken from the request; its other fields have no influence
 * on what is shown.
 */
export function FallbackView({ request: { requestId, description }, onRespond }: FallbackViewProps) {
  return (
    <section className="flex flex-col gap-2 rounded-md border border-info/40 bg-background bg-linear-to-r from-info/5 to-info/5 p-3">
      <h3 className="flex items-center gap-2 font-medium">
        <CircleHelp className="size-4 text-info" />
        Question
      </h3>
      <p role="alert" className="whitespace-pre-wrap break-words">
        {showDirectionMarks(description)}
      </p>
      <div className="flex gap-2">
        <Button size="sm" onClick={() => onRespond(requestId, true)}>
          OK
        </Button>
        <Button size="sm" variant="outline" onClick={() => onRespond(requestId, false)}>
          Skip
        </Button>
      </div>
    </section>
  );
}
