// The rich-text editor on the kit page, beside the changes that it reports.
import { useState } from 'react';
import { LazyBlockEditor } from '@/components/block-editor/LazyBlockEditor.tsx';

/**
 * Lets a sample be edited and shows the text that the editor reports next to it. `text` starts as
 * this Markdown, with a heading, a link, a list and a code block, and each `onChange` replaces it.
 */
const SAMPLE = `## Why
Runners **reconnect** by themselves; see [the notes](https://example.com).

- first
- second

\`\`\`ts
const answer = 42;
\`\`\`
`;

export function EditorSample() {
  const [text, setText] = useState(SAMPLE);
  return (
    <div className="grid w-full grid-cols-2 gap-4">
      <div className="min-h-60 rounded-md border border-border py-3">
        <LazyBlockEditor label="Sample document" initialContent={text} onChange={setText} />
      </div>
      <pre className="max-h-96 overflow-auto text-xs">{text}</pre>
    </div>
  );
}
