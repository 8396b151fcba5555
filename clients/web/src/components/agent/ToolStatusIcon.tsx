// How a tool call stands: it runs, it worked, it failed, or nobody said.
import { Circle, CircleCheck, CircleX, LoaderCircle } from 'lucide-react';
import type { AcpToolCall } from '@/lib/acp/acp-session.ts';

export function ToolStatusIcon({ toolCall: { status, success } }: { toolCall: AcpToolCall }) {
  if (status !== 'completed') {
    return <LoaderCircle aria-label="Running" className="size-3.5 shrink-0 animate-spin text-info" />;
  }
  if (success === undefined) {
    return <Circle aria-label="Finished" className="size-3.5 shrink-0 text-muted-foreground" />;
  }
  return success ? (
    <CircleCheck aria-label="Succeeded" className="size-3.5 shrink-0 text-success" />
  ) : (
    <CircleX aria-label="Failed" className="size-3.5 shrink-0 text-destructive" />
  );
}
