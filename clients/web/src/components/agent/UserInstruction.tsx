// What the user told the agent.

import { wrappedLines } from '@/components/ui/wrapped-text.tsx';

export function UserInstruction({ text }: { text: string }) {
  return (
    <div className="flex gap-2 py-1">
      <span aria-hidden className="select-none text-muted-foreground">
        &gt;
      </span>
      {text.startsWith('/') ? (
        <p className="min-w-0 whitespace-pre-wrap break-words font-mono text-info">{wrappedLines(text)}</p>
      ) : (
        <p className="min-w-0 whitespace-pre-wrap break-words text-muted-foreground">{wrappedLines(text)}</p>
      )}
    </div>
  );
}
