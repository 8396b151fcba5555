// The channel's document, collapsed at first. The button is part of a wrapping row, and the text takes the next line.
import { ChevronRight, FileText } from 'lucide-react';
import { useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { Markdown } from '@/components/ui/Markdown.tsx';
import { rowLook } from '@/components/ui/row-look.ts';

export function ChannelDocument({ document }: { document: string }) {
  const [expanded, setExpanded] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-expanded={expanded}
        onClick={() => setExpanded(!expanded)}
        className={cn(rowLook, 'h-7')}
      >
        <FileText />
        Document
        <ChevronRight className={cn('transition-transform', expanded && 'rotate-90')} />
      </button>
      {expanded && (
        <div className="max-h-[40vh] basis-full overflow-y-auto border-t px-2 py-3">
          <Markdown compact content={document} />
        </div>
      )}
    </>
  );
}
