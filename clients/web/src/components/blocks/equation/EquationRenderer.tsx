// A mathematical expression. A click opens its LaTeX source.

import { Sigma } from 'lucide-react';
import { askForText } from '@/components/ui/ask-for-text.ts';
import { cn } from '@/components/ui/class-names.ts';
import { onDemand } from '@/components/ui/on-demand.tsx';
import { textField } from '@/lib/blocks/block-texts.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import { CommentsSection } from '../CommentsSection.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { useAutoFocusIfPending } from '../use-auto-focus.ts';
import type { TypesetEquationProps } from './TypesetEquation.tsx';

/**
 * The second function takes the same props and shows the plain source, so that the equation can be
 * read without the typesetting code.
 */
const LazyEquation = onDemand(
  () => import('./TypesetEquation.tsx'),
  ({ latex }: TypesetEquationProps) => <span className="truncate font-mono text-xs">{latex}</span>,
);

export function EquationRenderer({ block }: BlockRendererProps) {
  const { write } = useBlockEdits(block);
  const latex = textField(block, 'latex');
  // Any other value, or none, means a display equation: the button takes the full width and the
  // formula is centred.
  const inline = block.data.display === 'inline';
  const edit = async () => {
    // The dialog starts with the source as it was drawn at the click. The same `latex` is passed
    // below as `former`, so it stays the text that the user began with, even if the block changes
    // while the dialog is open.
    const typed = await askForText({ title: 'Equation', label: 'LaTeX:', value: latex });
    // Null means that the dialog was cancelled. An empty string is written like any other source,
    // and the block then shows its "(empty equation — click to edit)" hint.
    if (typed !== null) write({ latex: typed }, { text: typed, former: latex, isExact: true });
  };
  // With an empty source the button gets no `aria-label`, so that its name comes from the visible
  // hint.
  return (
    <BlockChrome block={block}>
      <button
        type="button"
        // biome-ignore lint/a11y/noAutofocus: only a block that was just inserted
        autoFocus={useAutoFocusIfPending(block.id)}
        aria-label={latex ? `Equation: ${latex}` : undefined}
        onClick={edit}
        className={cn(
          'focus-ring flex min-h-8 max-w-full items-center gap-2 rounded-md px-2 py-1 hover:bg-accent',
          !inline && 'w-full justify-center',
        )}
      >
        <Sigma className="size-4 shrink-0 text-muted-foreground" />
        {latex ? (
          <LazyEquation latex={latex} inline={inline} />
        ) : (
          <span className="font-mono text-muted-foreground text-xs">(empty equation — click to edit)</span>
        )}
      </button>
      <CommentsSection blockId={block.id} />
    </BlockChrome>
  );
}
