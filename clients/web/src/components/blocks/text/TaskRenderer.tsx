// A to-do item. Every status but "done" counts as open.

import { Checkbox } from '@/components/ui/Checkbox.tsx';
import { cn } from '@/components/ui/class-names.ts';
import { textField } from '@/lib/blocks/block-texts.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { BlockChrome } from '../BlockChrome.tsx';
import type { BlockRendererProps } from '../renderer-table.ts';
import { BlockText } from './BlockText.tsx';
import { BelowText } from './text-blocks.tsx';
import { useSlashMenu } from './use-slash-menu.tsx';

export function TaskRenderer({ block, depth }: BlockRendererProps) {
  const { write, addAfter } = useBlockEdits(block);
  const { openMenu, menu } = useSlashMenu(block, 'top-full left-0');
  const title = textField(block, 'title');
  // A missing status counts as open too, since only the exact string "done" matches.
  const isDone = block.data.status === 'done';
  return (
    <BlockChrome block={block}>
      <div className="flex gap-2">
        <Checkbox
          checked={isDone}
          onCheckedChange={(done) => write({ status: done ? 'done' : 'todo' })}
          aria-label={title ? `Done: ${title}` : 'Done'}
          className="mt-1"
        />
        <div className="min-w-0 flex-1">
          <div className="relative">
            <BlockText
              block={block}
              value={title}
              field="title"
              placeholder="New task"
              onEnter={() => addAfter('task', { title: '', status: 'todo' }, '')}
              onSlashOnEmpty={openMenu}
              className={cn('py-0.5', isDone && 'text-muted-foreground line-through')}
            />
            {menu}
          </div>
          <BelowText block={block} depth={depth} />
        </div>
      </div>
    </BlockChrome>
  );
}
