// The application menu, drawn over the page: hidden until Alt, F10 or its small handle at the top edge calls it.
// It lives in a closed shadow tree, so that page and menu can't touch each other's elements and styles.

import { type Accelerator, matchesAccelerator, parseAccelerator } from '../accelerators.ts';
import type { DrawnItem, DrawnMenu } from '../drawn-menu.ts';
import { MENU_STYLE } from './menu-style.ts';

/**
 * The item is an index into the menu's items with separators counted, and -1 while none is marked.
 */
type OpenState = { menu: number /** -1 while only the bar is open. */; item: number; listOpen: boolean };

/**
 * Everything visible follows from #open: key and pointer handlers replace that state, and #draw
 * rebuilds the shadow tree from it. A chosen item leaves through the callback as its id, whether
 * it was clicked, picked by key or called by its accelerator while the menu was closed.
 */
export class MenuBar {
  readonly #isMac: boolean;
  readonly #choose: (itemId: number) => void;
  readonly #host = document.createElement('application-menu');
  readonly #root = this.#host.attachShadow({ mode: 'closed' });
  #menus: readonly DrawnMenu[] = [];
  #accelerators: { keys: Accelerator; id: number }[] = [];
  /**
   * Undefined while the menu is closed and only the handle is drawn.
   */
  #open: OpenState | undefined;
  #focusBefore: Element | null = null;
  /** True between pressing and releasing Alt, as long as nothing else happens. */
  #altAlone = false;

  constructor(isMac: boolean, choose: (itemId: number) => void) {
    this.#isMac = isMac;
    this.#choose = choose;
    // Before the page does, wherever the focus is: it may keep a key to itself.
    window.addEventListener('keydown', (event) => this.#onKeyDown(event), { capture: true });
    window.addEventListener('keyup', (event) => this.#onKeyUp(event));
    window.addEventListener('pointerdown', (event) => this.#onPointerDown(event), { capture: true });
    const onWheel = () => {
      this.#altAlone = false;
    };
    window.addEventListener('wheel', onWheel, { capture: true, passive: true });
    // Blur doesn't bubble, so this hears the window losing focus and not an element of the page.
    // With Alt+Tab the release of Alt may go to another window, so the flag must not stay set.
    window.addEventListener('blur', () => {
      this.#altAlone = false;
      this.#close();
    });
  }

  setMenus(menus: readonly DrawnMenu[]): void {
    this.#menus = menus;
    // Separators are null and, like items without an accelerator, add nothing here. The list is
    // replaced as a whole, so keys of earlier menus stop working.
    this.#accelerators = menus
      .flatMap((menu) => menu.items)
      .flatMap((item) =>
        item?.accelerator ? [{ keys: parseAccelerator(item.accelerator, this.#isMac), id: item.id }] : [],
      );
    // Several calls before the load event each leave a listener; that does no harm, because #show
    // attaches the host once and otherwise just redraws.
    if (document.readyState === 'complete') this.#show();
    else window.addEventListener('load', () => this.#show(), { once: true });
  }

  /** True when the menu has handled the key. */
  takeKey(event: KeyboardEvent): boolean {
    if (event.key === 'F10' && !event.shiftKey && !event.ctrlKey && !event.altKey) {
      this.#openBar();
      return true;
    }
    const match = this.#accelerators.find(({ keys }) => matchesAccelerator(keys, event));
    // A held key chooses its item once, but its repeats still count as handled, so the caller
    // keeps them from the browser too.
    if (match && !event.repeat) this.#choose(match.id);
    return match !== undefined;
  }

  #onKeyDown(event: KeyboardEvent): void {
    // Each keydown judges anew: Alt followed by E clears the flag, and so does the repeat of a
    // held Alt, so only a short press of Alt alone opens the menu.
    this.#altAlone =
      event.key === 'Alt' && !event.repeat && !event.ctrlKey && !event.shiftKey && !event.metaKey;
    if (this.#open) this.#steer(event);
  }

  #onKeyUp(event: KeyboardEvent): void {
    // On a Mac, Alt writes special characters; the menu keeps F10 and its handle there.
    if (event.key === 'Alt' && this.#altAlone && !event.defaultPrevented && !this.#isMac) {
      event.preventDefault();
      if (this.#open) this.#close();
      else this.#openBar();
    }
    this.#altAlone = false;
  }

  #onPointerDown(event: PointerEvent): void {
    this.#altAlone = false;
    // Seen from the window, a press inside the closed shadow tree has the host as its target, so
    // pressing a title or an item doesn't close the menu before its click arrives.
    if (this.#open && event.target !== this.#host) this.#close();
  }

  #openBar(): void {
    if (this.#menus.length === 0) return;
    // Must be read before #draw, which moves the focus into the bar.
    this.#focusBefore = document.activeElement;
    this.#open = { menu: 0, item: -1, listOpen: false };
    this.#draw();
  }

  #close(): void {
    if (!this.#open) return;
    this.#open = undefined;
    this.#draw();
    // Comes after #draw, which removes the focused button and would otherwise leave the focus
    // nowhere useful.
    if (this.#focusBefore instanceof HTMLElement) this.#focusBefore.focus({ preventScroll: true });
    this.#focusBefore = null;
  }

  #pick(item: DrawnItem): void {
    // The focus goes back first: Copy and Paste act on the element that had it.
    this.#close();
    this.#choose(item.id);
  }

  /**
   * Runs in the capture phase at the window, so while the menu is open neither the page nor
   * takeKey gets the keys handled here. Alt is let through, because its release closes the menu.
   */
  #steer(event: KeyboardEvent): void {
    const open = this.#open;
    if (!open || event.key === 'Alt') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    const items = this.#menus[open.menu]?.items ?? [];
    // Steps with wrap-around and passes over separators: from item 0 of [Open, null, Quit] a step
    // of 1 meets null at 1 and ends at 2. From -1 it reaches item 0.
    const move = (step: number) => {
      let next = open.item;
      do next = (next + step + items.length) % items.length;
      while (items[next] === null);
      this.#open = { ...open, listOpen: true, item: next };
    };
    // Wraps around, so with three menus a step of -1 from menu 0 gives (0 - 1 + 3) % 3 = 2. An
    // open list stays open in the next menu, with its first item marked.
    const moveMenu = (step: number) => {
      const menu = (open.menu + step + this.#menus.length) % this.#menus.length;
      this.#open = { menu, item: open.listOpen ? 0 : -1, listOpen: open.listOpen };
    };
    switch (event.key) {
      case 'ArrowLeft':
        moveMenu(-1);
        break;
      case 'ArrowRight':
        moveMenu(1);
        break;
      case 'ArrowDown':
        move(1);
        break;
      case 'ArrowUp':
        if (open.item === -1) this.#open = { ...open, item: 0 };
        move(-1);
        break;
      case 'Enter':
      case ' ': {
        const item = items[open.item];
        // With no item marked, items[-1] is undefined, and the key opens the list at its first
        // item instead.
        if (item) {
          this.#pick(item);
          return;
        }
        move(1);
        break;
      }
      case 'Escape':
        // Escape goes back in two steps: first the list closes and the bar stays, then the bar
        // closes.
        if (!open.listOpen) {
          this.#close();
          return;
        }
        this.#open = { ...open, item: -1, listOpen: false };
        break;
      case 'Tab':
      case 'F10':
        this.#close();
        return;
      default:
        this.#jumpTo(event.key.toLowerCase(), open);
        return;
    }
    this.#draw();
  }

  /** A letter opens the menu, or chooses the next item, that begins with it. */
  #jumpTo(letter: string, open: OpenState): void {
    const begins = (entry: { label: string } | null) =>
      entry?.label.toLowerCase().startsWith(letter) ?? false;
    if (open.listOpen) {
      const items = this.#menus[open.menu]?.items ?? [];
      // The search starts behind the marked item and ends with it: at item 1 of 4 the order is 2,
      // 3, 0, 1. Pressing a letter again therefore walks through all items that begin with it.
      const order = items.map((_, i) => (open.item + 1 + i) % items.length);
      const item = order.find((i) => begins(items[i] ?? null));
      if (item !== undefined) this.#open = { ...open, item };
    } else {
      const menu = this.#menus.findIndex(begins);
      if (menu !== -1) this.#open = { menu, item: 0, listOpen: true };
    }
    this.#draw();
  }

  #show(): void {
    if (!this.#host.isConnected) {
      const style = new CSSStyleSheet();
      style.replaceSync(MENU_STYLE);
      this.#root.adoptedStyleSheets = [style];
      document.documentElement.append(this.#host);
      // The top layer: no dialog of the page covers the menu.
      this.#host.popover = 'manual';
      // Works only once the host is in the document. As a manual popover it isn't hidden by Escape
      // or by a click elsewhere.
      this.#host.showPopover();
    }
    this.#draw();
  }

  #draw(): void {
    const open = this.#open;
    // Judged at every drawing, so a page that changes its colours gets a matching menu the next
    // time it is drawn.
    this.#host.toggleAttribute('data-dark', isPageDark());
    if (!open) {
      const handle = element('button', {
        class: 'handle',
        'aria-label': 'Application menu',
        title: this.#isMac ? 'Menu (F10)' : 'Menu (Alt)',
      });
      handle.append(element('span', { class: 'grip' }), element('span', { class: 'word' }, 'Menu'));
      handle.tabIndex = -1;
      // Pressing the handle would take the focus from the page.
      handle.addEventListener('mousedown', (event) => event.preventDefault());
      handle.addEventListener('click', () => this.#openBar());
      this.#root.replaceChildren(handle);
      return;
    }
    const bar = element('div', { class: 'bar', role: 'menubar', 'aria-label': 'Application menu' });
    bar.append(...this.#menus.map((menu, index) => this.#drawMenu(menu, index, open)));
    this.#root.replaceChildren(bar);
    // Only connected elements take the focus, hence after replaceChildren. A marked item goes
    // before the title of its menu.
    const active =
      this.#root.querySelector<HTMLElement>('.active-item') ??
      this.#root.querySelector<HTMLElement>('.active');
    active?.focus({ preventScroll: true });
  }

  #drawMenu(menu: DrawnMenu, index: number, open: OpenState): HTMLElement {
    const isActive = open.menu === index;
    const isListOpen = isActive && open.listOpen;
    const box = element('div', { class: 'menu' });
    const title = element(
      'button',
      {
        class: isActive ? 'title active' : 'title',
        role: 'menuitem',
        'aria-haspopup': 'true',
        'aria-expanded': String(isListOpen),
      },
      menu.label,
    );
    const show = (listOpen: boolean) => {
      this.#open = { menu: index, item: -1, listOpen };
      this.#draw();
    };
    title.addEventListener('click', () => show(!isListOpen));
    // Drawing puts a new title under the pointer, which may report pointerenter again; that title
    // is active by then, so it doesn't draw once more.
    title.addEventListener('pointerenter', () => !isActive && show(open.listOpen));
    box.append(title);
    if (!isListOpen) return box;

    const list = element('div', { class: 'list', role: 'menu', 'aria-label': menu.label });
    // Separators get a row too, which keeps itemIndex in step with the item index in #open.
    const rows = menu.items.map((item, itemIndex) => {
      if (!item) return element('div', { class: 'line', role: 'separator' });
      const row = element('button', {
        class: open.item === itemIndex ? 'item active-item' : 'item',
        role: 'menuitem',
      });
      row.append(element('span', {}, item.label), element('span', { class: 'keys' }, item.keys ?? ''));
      row.addEventListener('click', () => this.#pick(item));
      return row;
    });
    list.append(...rows);
    box.append(list);
    return box;
  }
}

function element(name: string, attributes: Readonly<Record<string, string>>, text = ''): HTMLElement {
  const created = document.createElement(name);
  for (const [attribute, value] of Object.entries(attributes)) created.setAttribute(attribute, value);
  // Set as text, so a label with angle brackets shows them and creates no elements.
  created.textContent = text;
  return created;
}

/** The menu is light or dark like the page, judged by the brightness of its background. */
function isPageDark(): boolean {
  for (const painted of [document.body, document.documentElement]) {
    const colour = painted && getComputedStyle(painted).backgroundColor;
    const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
    if (!colour || !canvas) continue;
    // Painting one pixel turns whatever notation the colour has into plain red, green and blue
    // numbers.
    canvas.fillStyle = colour;
    canvas.fillRect(0, 0, 1, 1);
    const [red = 0, green = 0, blue = 0, alpha = 0] = canvas.getImageData(0, 0, 1, 1).data;
    // A fully transparent background says nothing, so the next element is asked. For #1c2128 the
    // sum is about 8.4 + 19.4 + 4.6 = 32.4, below 128 and so dark.
    if (alpha > 0) return 0.299 * red + 0.587 * green + 0.114 * blue < 128;
  }
  // Reached when neither element paints a background: then the user's preferred scheme decides.
  return matchMedia('(prefers-color-scheme: dark)').matches;
}
