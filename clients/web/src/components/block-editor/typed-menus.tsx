// The menus that open when the user types "/" for a block or ":" for an emoji.

import type { BlockNoteEditor } from '@blocknote/core';
import {
  filterSuggestionItems,
  SuggestionMenu,
  type SuggestionMenuOptions,
} from '@blocknote/core/extensions';
import {
  GridSuggestionMenuController,
  getDefaultReactEmojiPickerItems,
  getDefaultReactSlashMenuItems,
  SuggestionMenuController,
} from '@blocknote/react';
import { useState } from 'react';

type Opening = NonNullable<SuggestionMenuOptions['shouldOpen']>;

/**
 * In "yes/no", "12:30" or an address, Enter would replace the end of the word by a block or an emoji. Chinese and Japanese have
 * no spaces between words.
 */
const isBetweenWords: Opening = ({ selection }) =>
  /^[\s\p{Lo}]?$/u.test(selection.$from.nodeBefore?.text?.at(-1) ?? '');

const isBlockPossible: Opening = (change) =>
  isBetweenWords(change) && !change.selection.$from.parent.type.isInGroup('tableContent');

export function TypedMenus({ editor }: { editor: BlockNoteEditor }) {
  const [{ blocksFor, emojisFor }] = useState(() => {
    /** An empty menu would still take the Enter behind "/tmp" or ":-)". */
    const orClose = <Item,>(items: Item[]): Item[] => {
      if (items.length === 0) editor.getExtension(SuggestionMenu)?.closeMenu();
      return items;
    };
    return {
      blocksFor: async (query: string) => {
        const isText = query.startsWith(' '); // As in "1 / 2".
        return orClose(isText ? [] : filterSuggestionItems(getDefaultReactSlashMenuItems(editor), query));
      },
      emojisFor: async (query: string) => orClose(await getDefaultReactEmojiPickerItems(editor, query)),
    };
  });
  return (
    <>
      <SuggestionMenuController triggerCharacter="/" shouldOpen={isBlockPossible} getItems={blocksFor} />
      <GridSuggestionMenuController
        triggerCharacter=":"
        shouldOpen={isBetweenWords}
        getItems={emojisFor}
        columns={10}
        minQueryLength={2}
      />
    </>
  );
}
