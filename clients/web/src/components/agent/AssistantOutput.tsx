// What the agent says, while it says it.
import { Markdown } from '@/components/ui/Markdown.tsx';
import { markdownBlocks } from './markdown-blocks.ts';
import { StreamingCaret } from './StreamingCaret.tsx';

export function AssistantOutput({ text, complete }: { text: string; complete: boolean }) {
  const blocks = markdownBlocks(text);
  const last = blocks.length - 1;
  return (
    <div className="flex flex-col gap-1.5">
      {blocks.map((block, index) =>
        index === last && !complete ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: a text only grows at its end
          <div key={index}>
            {/* The caret stands behind the last word. */}
            <Markdown compact picturesAsLinks content={block} className="inline [&>p:last-child]:inline" />
            <StreamingCaret />
          </div>
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: a text only grows at its end
          <Markdown key={index} compact picturesAsLinks content={block} />
        ),
      )}
    </div>
  );
}
