// The application menu as the host describes it. The shell draws it in every window.

export interface MenuCommand {
  readonly label: string;
  /** Such as "CmdOrCtrl+N" or "Alt+Shift+F5". Works whether or not the menu is open. */
  readonly accelerator?: string;
  run(): void;
}

/** Items that every platform has; the shell knows their texts, keys and effects. */
export type StandardItem = 'separator' | 'close-window' | 'quit';
/** Whole menus that every platform has. `application` shows on macOS only. */
export type StandardMenu = 'application' | 'edit' | 'view' | 'window';

export type MenuItem = MenuCommand | StandardItem;
export type Menu = { readonly label: string; readonly items: readonly MenuItem[] } | StandardMenu;
