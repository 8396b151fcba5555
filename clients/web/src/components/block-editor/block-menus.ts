// The menus of selected text, blocks and tables. When one closes, the user writes on where the caret was.

import type { BlockNoteEditor } from '@blocknote/core';
import { SideMenuExtension, TableHandlesExtension } from '@blocknote/core/extensions';
import type { MantineProviderProps } from '@mantine/core';
import { leaveSelectedCells } from './next-cell.ts';

/** For the library that draws the menus. Its styles come with the editor, not with the page. */
export const menuSettings: Omit<MantineProviderProps, 'children'> = {
  withCssVariables: false,
  getRootElement: () => undefined,
  // Once "Heading 1" is chosen, for example, the menu would take the focus from the text to its button.
  theme: { components: { Menu: { defaultProps: { returnFocus: false } } } },
};

export function withTypingAfterMenus(editor: BlockNoteEditor): BlockNoteEditor {
  const { focus } = editor;
  editor.focus = () => {
    // The user has closed the menu by a click into another document on the page.
    const isElsewhere = !editor.isFocused() && document.activeElement?.matches('.bn-editor');
    if (!isElsewhere) focus.call(editor);
  };
  const blockMenu = editor.getExtension(SideMenuExtension)!;
  const { unfreezeMenu } = blockMenu;
  const tableMenu = editor.getExtension(TableHandlesExtension)!;
  const { addRowOrColumn } = tableMenu;
  Object.assign(blockMenu, {
    unfreezeMenu() {
      unfreezeMenu();
      // Escape gives the focus to the button of the menu, which then disappears.
      queueMicrotask(() => editor.focus());
    },
  });
  Object.assign(tableMenu, {
    addRowOrColumn(...place: Parameters<typeof addRowOrColumn>) {
      addRowOrColumn.apply(tableMenu, place);
      leaveSelectedCells(editor.prosemirrorView);
    },
  });
  return editor;
}
