// The application menu as a page's layer draws it: texts, keys and the number by which the host knows each item.

import { acceleratorText } from './accelerators.ts';
import type { Menu, StandardItem, StandardMenu } from './menu-model.ts';

export interface DrawnItem {
  readonly id: number;
  readonly label: string;
  /** The keys as shown. */
  readonly keys?: string;
  /** The keys that the layer listens to; without it the browser itself handles them. */
  readonly accelerator?: string;
}

export interface DrawnMenu {
  readonly label: string;
  /** `null` is a separating line. */
  readonly items: readonly (DrawnItem | null)[];
}

/** What the shell itself does for a standard item in the window in which it was chosen. */
export type StandardAction =
  | 'quit'
  | 'close'
  | 'minimize'
  | 'reload'
  | 'reload-fresh'
  | 'developer-tools'
  | 'zoom-in'
  | 'zoom-out'
  | 'zoom-reset'
  | 'full-screen'
  | { readonly edit: 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'selectAll' };

/**
 * A function belongs to an item of the host's own menus; anything else names work for the shell.
 */
export type ItemEffect = (() => void) | StandardAction;

/**
 * An item before it is numbered: `keys` is still in accelerator notation, and the effect is still
 * attached.
 */
interface PlannedItem {
  readonly label: string;
  readonly keys?: string;
  /** True when the browser acts on the keys by itself, in a way that suits an application window. */
  readonly browserHandlesKeys?: boolean;
  readonly effect: ItemEffect;
}

/**
 * Both lists come from one run of `planMenu` and must be replaced together, since a number from
 * another plan can mean a different item.
 */
export interface MenuPlan {
  readonly drawn: readonly DrawnMenu[];
  /** By the number of an item. */
  readonly effects: readonly ItemEffect[];
}

export interface MenuSurroundings {
  readonly appName: string;
  readonly isMac: boolean;
  readonly hasDeveloperTools: boolean;
}

/**
 * Flattens the effects of all menus into one list while it builds what is drawn, so numbers run on
 * from one menu to the next.
 */
export function planMenu(menus: readonly Menu[], surroundings: MenuSurroundings): MenuPlan {
  const effects: ItemEffect[] = [];
  const drawn: DrawnMenu[] = [];
  for (const menu of menus) {
    // Skipped before anything is numbered. Elsewhere than on a Mac, Quit therefore appears only
    // where a host's own menu names it.
    if (menu === 'application' && !surroundings.isMac) continue;
    // A host's own item never sets `browserHandlesKeys`, so its keys go to the layer. The arrow
    // function calls `run` on the item itself, which keeps its `this`.
    const { label, items } =
      typeof menu === 'string'
        ? standardMenu(menu, surroundings)
        : {
            label: menu.label,
            items: menu.items.map((item) =>
              typeof item === 'string'
                ? standardItem(item, surroundings)
                : { label: item.label, keys: item.accelerator, effect: () => item.run() },
            ),
          };
    drawn.push({
      label,
      items: items.map((item) => {
        if (!item) return null;
        // `push` gives the new length, so the first number is 0. Separators take none: if `edit`
        // comes first, Undo is 0, Redo 1 and Cut, after the line, 2.
        const id = effects.push(item.effect) - 1;
        const keys = item.keys && acceleratorText(item.keys, surroundings.isMac);
        // Keys are shown in either case, but the layer gets them only if the browser doesn't act
        // on them, or one key press could count twice. Quit has an accelerator, Close Window has
        // none.
        return { id, label: item.label, keys, accelerator: item.browserHandlesKeys ? undefined : item.keys };
      }),
    });
  }
  return { drawn, effects };
}

/**
 * `null` stands for a separator and passes through `planMenu` unchanged.
 */
function standardItem(item: StandardItem, { isMac, appName }: MenuSurroundings): PlannedItem | null {
  switch (item) {
    case 'separator':
      return null;
    case 'close-window':
      return { label: 'Close Window', keys: 'CmdOrCtrl+W', browserHandlesKeys: true, effect: 'close' };
    case 'quit':
      return { label: isMac ? `Quit ${appName}` : 'Quit', keys: 'CmdOrCtrl+Q', effect: 'quit' };
  }
}

function standardMenu(
  menu: StandardMenu,
  surroundings: MenuSurroundings,
): { label: string; items: (PlannedItem | null)[] } {
  const { isMac, hasDeveloperTools, appName } = surroundings;
  // The effect is still needed for a choice from the drawn menu; only the key press is left to the
  // browser.
  const byBrowser = (label: string, keys: string, effect: StandardAction): PlannedItem => ({
    label,
    keys,
    browserHandlesKeys: true,
    effect,
  });
  switch (menu) {
    case 'application':
      return { label: appName, items: [standardItem('quit', surroundings)] };
    case 'edit':
      return {
        label: 'Edit',
        items: [
          byBrowser('Undo', 'CmdOrCtrl+Z', { edit: 'undo' }),
          byBrowser('Redo', 'CmdOrCtrl+Shift+Z', { edit: 'redo' }),
          null,
          byBrowser('Cut', 'CmdOrCtrl+X', { edit: 'cut' }),
          byBrowser('Copy', 'CmdOrCtrl+C', { edit: 'copy' }),
          byBrowser('Paste', 'CmdOrCtrl+V', { edit: 'paste' }),
          null,
          byBrowser('Select All', 'CmdOrCtrl+A', { edit: 'selectAll' }),
        ],
      };
    // Without developer tools the empty spread leaves no gap, and later numbers move down: with
    // this menu first, Actual Size is 3 with them and 2 without.
    case 'view':
      return {
        label: 'View',
        items: [
          byBrowser('Reload', 'CmdOrCtrl+R', 'reload'),
          byBrowser('Force Reload', 'CmdOrCtrl+Shift+R', 'reload-fresh'),
          ...(hasDeveloperTools
            ? [byBrowser('Developer Tools', isMac ? 'Cmd+Option+I' : 'Ctrl+Shift+I', 'developer-tools')]
            : []),
          null,
          byBrowser('Actual Size', 'CmdOrCtrl+0', 'zoom-reset'),
          byBrowser('Zoom In', 'CmdOrCtrl+Plus', 'zoom-in'),
          byBrowser('Zoom Out', 'CmdOrCtrl+-', 'zoom-out'),
          null,
          byBrowser('Full Screen', isMac ? 'Ctrl+Cmd+F' : 'F11', 'full-screen'),
        ],
      };
    // Only on a Mac are the keys of Minimize left to the browser; elsewhere the layer listens for
    // them.
    case 'window':
      return {
        label: 'Window',
        items: [
          { label: 'Minimize', keys: 'CmdOrCtrl+M', browserHandlesKeys: isMac, effect: 'minimize' },
          standardItem('close-window', surroundings),
        ],
      };
  }
}
