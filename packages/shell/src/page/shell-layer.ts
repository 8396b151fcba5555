// The shell's own layer in every page of ours. It lives apart from the page's code, which sees neither it nor the way to
// the host: it carries the bridge's packets, keeps the window on its page, listens to the menu's keys and draws the menu.

import { isUnwantedBrowserKey } from './browser-keys.ts';
import { MenuBar } from './menu-bar.ts';
import { HELLO, isOurPage, LAYER_CALL, type PageStart } from './page-start.ts';

declare const shellStart: PageStart;

type Layer = {
  // The host's calls, by name.
  /** The packets are the comment in the function's text. */
  shellDeliver(packets: () => void): void;
  shellMenu: MenuBar['setMenus'];
} & Record<string, (text: string) => void>;

const layer = globalThis as unknown as Layer;
if (isOurPage(shellStart)) begin();

/** At a window's first page the layer may be sent twice, and be there before its way to the host is. */
function begin(): void {
  if ('shellDeliver' in layer) return;
  if (shellStart.binding in layer) startLayer(layer, shellStart);
  else setTimeout(begin);
}

function startLayer(layer: Layer, start: PageStart): void {
  const callHost = layer[start.binding] as (text: string) => void;
  const isMac = start.platform === 'darwin';

  const sendToBridge = (text: string) => {
    document.dispatchEvent(new CustomEvent(start.toBridge, { detail: text }));
  };
  document.addEventListener(start.toLayer, (event) => {
    const text = (event as CustomEvent<string>).detail;
    if (text === HELLO) sendToBridge(HELLO);
    else callHost(text);
  });
  layer.shellDeliver = (packets) => sendToBridge(String(packets).slice(7, -3)); // Without "()=>{/*" and "*/}".

  const menuBar = new MenuBar(isMac, (id) => callHost(LAYER_CALL.menu + id));
  layer.shellMenu = (menus) => menuBar.setMenus(menus);

  // The page hears a key first. A key that the page handles reaches neither the browser nor this layer.
  window.addEventListener('keydown', (event) => {
    if (event.defaultPrevented) return;
    if (menuBar.takeKey(event) || isUnwantedBrowserKey(event, isMac)) event.preventDefault();
  });

  window.addEventListener('focus', () => callHost(LAYER_CALL.focus));
  window.addEventListener('resize', () => callHost(LAYER_CALL.changed));
  document.addEventListener('visibilitychange', () => callHost(LAYER_CALL.changed));

  const followLink = (event: MouseEvent) => {
    if (event.defaultPrevented || event.button === 2) return;
    const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
    if (!link?.href || link.hasAttribute('download')) return;
    const isOwn = new URL(link.href).origin === start.origin;
    const wantsWindow =
      link.target === '_blank' || event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (isOwn && !wantsWindow) return;
    event.preventDefault();
    if (isOwn) location.href = link.href;
    else callHost((wantsWindow ? LAYER_CALL.newWindow : LAYER_CALL.navigation) + link.href);
  };
  window.addEventListener('click', followLink);
  window.addEventListener('auxclick', followLink);

  // A file that is dropped beside a place for files would replace the application by its content.
  for (const type of ['dragover', 'drop'] as const) {
    window.addEventListener(type, (event) => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'none';
    });
  }

  // The browser's own menu is about web pages; an application needs it only where there is text to copy or to correct.
  window.addEventListener('contextmenu', (event) => {
    const target = event.composedPath()[0];
    const isEditable =
      target instanceof HTMLElement &&
      (target.isContentEditable ||
        target instanceof HTMLInputElement ||
        target instanceof HTMLTextAreaElement);
    if (!isEditable && getSelection()?.isCollapsed !== false) event.preventDefault();
  });

  callHost(LAYER_CALL.ready);
  sendToBridge(HELLO);
}
