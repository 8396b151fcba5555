// A tool call of an agent, with its target.
import { Wrench } from 'lucide-react';
import { extractText, type StructuredMessageContent } from './message-content.ts';

export function ToolCallCard({ content }: { content: StructuredMessageContent }) {
  // The text at index 0 is the heading of the card and the one at index 1 its target. If the
  // latter is empty, the attachment key takes its place, and without either there is no second
  // line.
  const target = extractText(content, 1) || content.attachment_key;
  return (
    <div className="my-1 max-w-[520px] rounded-md border px-3 py-2 font-mono">
      <p className="flex items-center gap-2 text-primary">
        <Wrench className="size-4 shrink-0" />
        <span className="truncate">{extractText(content, 0) || 'tool'}</span>
      </p>
      {target && <p className="mt-1 break-words text-muted-foreground text-xs">{String(target)}</p>}
    </div>
  );
}
