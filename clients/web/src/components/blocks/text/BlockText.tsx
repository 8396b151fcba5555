// The text of a block made of text: it is saved into the block, Enter goes on below, Backspace in an empty one takes the
// block away.

import type { Block } from '@corvantile/state/blocks/block-records.ts';
import { makeDispatcher } from '@/lib/blocks/block-dispatcher.ts';
import { withoutWaiting } from '@/lib/blocks/dispatch-ops.ts';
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
  return (
    <EditableText
      {...rest}
      onChange={(text, former) => write({ [field]: text }, { text, former })}
      onEnter={onEnter ?? (() => addAfter('paragraph', { text: '' }, ''))}
      onBackspaceEmpty={() => withoutWaiting(makeDispatcher(block.workspace_id).deleteBlock(block.id))}
      autoFocus={useAutoFocusIfPending(block.id)}
    />
  );
}
