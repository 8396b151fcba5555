// Opens the application's windows: all show the same page, each at its route and with the traits of its kind.

import { WINDOW_KIND_ARGUMENT, type WindowKind } from '@corvantile/host-contract/window-kinds.ts';
import type { AppWindow, DesktopApp } from '@corvantile/shell/desktop-app.ts';
import type { WindowRegistry } from './window-registry.ts';

export interface AppWindowOptions {
  readonly kind: WindowKind;
  readonly route?: string;
  readonly width?: number;
  readonly height?: number;
  readonly developerTools?: boolean;
  /** Called after the registry has dropped the window. */
  readonly onClosed?: (windowId: number) => void;
}

export function createAppWindow(
  app: Pick<DesktopApp, 'createWindow'>,
  registry: WindowRegistry,
  options: AppWindowOptions,
): AppWindow {
  const window = app.createWindow({
    width: options.width ?? 1280,
    height: options.height ?? 800,
    minWidth: 900,
    minHeight: 600,
    title: 'Corvantile',
    route: options.route,
    startArguments: [WINDOW_KIND_ARGUMENT + options.kind],
    developerTools: options.developerTools,
  });
  registry.register(window, options.kind);
  window.on('closed', () => {
    registry.unregister(window.id);
    options.onClosed?.(window.id);
  });
  return window;
}

type PopoutParameters = Readonly<Record<string, unknown>>;

/** What "window:open" can open. A route is missing when its parameters are. */
const POPOUTS: Readonly<
  Record<string, { kind: WindowKind; route(parameters: PopoutParameters): string | undefined }>
> = {
  channel: {
    kind: 'channel',
    route: ({ id }) => (id ? `/popout/channel/${encodeURIComponent(String(id))}` : undefined),
  },
};

/** The channels by which windows open pop-outs and learn whether they are the primary window. */
export function registerWindowChannels(
  app: Pick<DesktopApp, 'createWindow' | 'handle'>,
  registry: WindowRegistry,
  onClosed: (windowId: number) => void,
): void {
  app.handle('window:openTerminal', (_caller, podKey: unknown) => {
    if (typeof podKey !== 'string' || podKey === '') throw new Error('window:openTerminal: missing pod key');
    const route = `/popout/terminal/${encodeURIComponent(podKey)}`;
    return createAppWindow(app, registry, { kind: 'terminal', route, width: 900, height: 640, onClosed }).id;
  });

  app.handle('window:open', (_caller, kind: unknown, parameters: PopoutParameters | null | undefined) => {
    const popout = typeof kind === 'string' && Object.hasOwn(POPOUTS, kind) ? POPOUTS[kind] : undefined;
    if (!popout) throw new Error(`window:open: unknown kind "${kind}"`);
    const route = popout.route(parameters ?? {});
    if (route === undefined) throw new Error(`window:open: "${kind}" missing required params`);
    return createAppWindow(app, registry, { kind: popout.kind, route, onClosed }).id;
  });

  app.handle('window:isPrimary', (caller) => registry.isPrimary(caller.id));
}
