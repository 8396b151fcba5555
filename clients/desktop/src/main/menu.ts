// The application menu of all windows.

import type { Menu } from '@corvantile/shell/menu-model.ts';

export interface MenuActions {
  onNewWindow(): void;
  openLogs(): void;
}

/**
 * An entry is either a plain name such as 'edit' or a menu with its own items. File ends with
 * 'close-window' on darwin and with 'quit' on other platforms.
 */
export function buildMenu(actions: MenuActions, platform: string = process.platform): Menu[] {
  return [
    'application',
    {
      label: 'File',
      items: [
        { label: 'New Window', accelerator: 'CmdOrCtrl+N', run: actions.onNewWindow },
        'separator',
        platform === 'darwin' ? 'close-window' : 'quit',
      ],
    },
    'edit',
    'view',
    'window',
    { label: 'Help', items: [{ label: 'Open Logs', run: actions.openLogs }] },
  ];
}
