// The channel's document, folded away until asked for.
import { ChevronRight, FileText } from 'lucide-react';
import { useState } from 'react';
import { cn } from '@/components/ui/class-names.ts';
import { Markdown } from '@/components/ui/Markdown.tsx';
import { rowLook } from '@/components/ui/row-look.ts';

export function ChannelDocument({ document }: { document: string }) {
  const [expanded, setExpanded] = useState(false);
  return (
    <div className="shrink-0 border-b">
      <button
        type="button"
        aria-expanded={expanded}
        onClick={() => setExpanded(!expanded)}
        className={cn(rowLook, 'w-full rounded-none')}
      >
        <FileText />
        <span className="flex-1">Document</span>
        <ChevronRight className={cn('transition-transform', expanded && 'rotate-90')} />
      </button>
      {expanded && (
        <div className="max-h-[40vh] overflow-y-auto px-3 pb-3">
          <Markdown compact content={document} />
        </div>
      )}
    </div>
  );
}
