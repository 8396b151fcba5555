// The text of a block made of text: it is saved into the block, Enter goes on below, Backspace in an empty one takes the
// block away unless something is nested in it.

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
  /** The field of the block's data that holds the text. */
  field?: string;
  /** What Enter does; a paragraph after this block unless given. */
  onEnter?: () => void;
}

export function BlockText({ block, field = 'text', onEnter, ...rest }: BlockTextProps) {
  const { write, addAfter } = useBlockEdits(block);
  const removeEmpty = () => {
    // What is nested in it would go with it, and a closed toggle shows none of that.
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
