// The text field of a block. It saves into the block; Enter adds a paragraph below, and Backspace in an empty block
// without children deletes it.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { makeDispatcher, nestSiblingIDs } from '@/lib/blocks/block-dispatcher.ts';
import { inBackground } from '@/lib/blocks/dispatch-ops.ts';
import { useBlockEdits } from '@/lib/blocks/use-block-edits.ts';
import { EditableText, type EditableTextProps } from '../EditableText.tsx';
import { useAutoFocusIfPending } from '../use-auto-focus.ts';

export interface BlockTextProps
  extends Pick<EditableTextProps, 'placeholder' | 'className' | 'onSlashOnEmpty'> {
  block: Block;
  value: string;
  /** The field of the block's data that holds the text; "text" by default. */
  field?: string;
  /** Replaces the default for Enter, which adds a paragraph after this block. */
  onEnter?: () => void;
}

export function BlockText({ block, field = 'text', onEnter, ...rest }: BlockTextProps) {
  const { write, addAfter } = useBlockEdits(block);
  const removeEmpty = () => {
    // The children would be deleted with the block, and may be hidden in a closed toggle.
    if (nestSiblingIDs(block.id).length > 0) return false;
    inBackground(makeDispatcher(block.workspace_id).deleteBlock(block.id));
    return true;
  };
  return (
    <EditableText
      {...rest}
      onChange={(text, mergeBase) => write({ [field]: text }, { text, ...mergeBase })}
      onEnter={onEnter ?? (() => addAfter('paragraph', { text: '' }, ''))}
      onBackspaceEmpty={removeEmpty}
      autoFocus={useAutoFocusIfPending(block.id)}
    />
  );
}
