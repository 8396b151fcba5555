// The kinds of window and what sets them apart. The host creates by it, the window behaves by it.

export type WindowKind = 'primary' | 'secondary' | 'terminal' | 'channel';

export interface WindowTraits {
  /** The window may be elected primary: it receives deep links and update pushes. */
  readonly primaryEligible: boolean;
  /** The window reloads when the server configuration was edited without a change of address. */
  readonly reloadOnConfigEdit: boolean;
  /** The window neither reads nor writes the stored layout. */
  readonly ephemeralLayout: boolean;
  /** The window shows notifications until the host has chosen the primary window. */
  readonly seedsNotificationOwner: boolean;
}

export const WINDOW_TRAITS: Readonly<Record<WindowKind, WindowTraits>> = {
  primary: {
    primaryEligible: true,
    reloadOnConfigEdit: true,
    ephemeralLayout: false,
    seedsNotificationOwner: true,
  },
  secondary: {
    primaryEligible: true,
    reloadOnConfigEdit: true,
    ephemeralLayout: true,
    seedsNotificationOwner: false,
  },
  terminal: {
    primaryEligible: false,
    reloadOnConfigEdit: false,
    ephemeralLayout: true,
    seedsNotificationOwner: false,
  },
  channel: {
    primaryEligible: false,
    reloadOnConfigEdit: true,
    ephemeralLayout: true,
    seedsNotificationOwner: false,
  },
};

/** The traits of a kind; a kind that the table lacks behaves as `primary`. */
export function windowTraits(kind: string): WindowTraits {
  return Object.hasOwn(WINDOW_TRAITS, kind) ? WINDOW_TRAITS[kind as WindowKind] : WINDOW_TRAITS.primary;
}

/** The start argument that tells a window its kind: this prefix, then the kind. */
export const WINDOW_KIND_ARGUMENT = '--corvantile-window-kind=';
