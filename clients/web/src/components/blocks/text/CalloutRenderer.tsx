// A highlighted note with an emoji.

import { askForText } from '@/components/ui/ask-for-text.ts';
import { Tooltip } from '@/components/ui/Tooltip.tsx';
import { readBlockText, textField } from '@/lib/blocks/block-texts.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { BlockText } from './BlockText.tsx';
import { BelowText } from './text-blocks.tsx';

/**
 * Shows an emoji button beside the text of the callout. The two are saved separately: the emoji by
 * a write that names only its own field, the text by `BlockText`, which also handles Enter and
 * Backspace.
 */
export function CalloutRenderer({ block, depth }: BlockRendererProps) {
  const { write } = useBlockEdits(block);
  const emoji = textField(block, 'emoji', '💡');
  // `emoji` keeps the value from the render in which the button was clicked, even while the dialog
  // is open. If it opened with 💡 and another user sets 🔥 meanwhile, confirming 💡 writes nothing
  // and 🔥 stays. An answer of null writes nothing either.
  const changeEmoji = async () => {
    const answer = await askForText({ title: 'Change emoji', label: 'Emoji:', value: emoji });
    // Confirming the dialog without a change must not overwrite the emoji that another user has chosen meanwhile.
    if (answer !== null && answer !== emoji) write({ emoji: answer });
  };
  return (
    <BlockChrome block={block}>
      <div className="my-1 flex gap-1 rounded-md border bg-muted/60 py-1.5 pr-3 pl-1.5">
        <Tooltip content="Change emoji">
          <button
            type="button"
            aria-label="Change emoji"
            onClick={changeEmoji}
            className="focus-ring flex size-6 shrink-0 items-center justify-center rounded-sm text-base hover:bg-accent"
          >
            {emoji}
          </button>
        </Tooltip>
        <div className="min-w-0 flex-1">
          <BlockText
            block={block}
            value={readBlockText(block)}
            placeholder="Write a callout…"
            className="py-0.5"
          />
          <BelowText block={block} depth={depth} />
        </div>
      </div>
    </BlockChrome>
  );
}
