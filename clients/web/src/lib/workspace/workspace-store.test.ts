// @vitest-environment jsdom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { SplitBranch, SplitTreeNode } from './split-tree.ts';
import { useWorkspaceStore } from './workspace-store.ts';

/**
 * Has to equal the name under which the store persists itself; otherwise a restart below would
 * find nothing stored.
 */
const KEY = 'corvantile-workspace';
/**
 * Reads the state anew at each call, because an update replaces the state object and a kept one
 * would go stale.
 */
const store = () => useWorkspaceStore.getState();
const branch = (node: SplitTreeNode | null): SplitBranch => {
  if (node?.type !== 'split') throw new Error('expected a split');
  return node;
};
/** The pod keys as they stand on the screen, splits in brackets. */
const picture = (node: SplitTreeNode | null = store().splitTree): unknown => {
  if (!node) return null;
  if (node.type === 'leaf') return store().panes.find((pane) => pane.id === node.paneId)?.podKey;
  return [node.direction, ...node.children.map((child) => picture(child))];
};

// The tests up to the stored layouts share one store. Clearing it resets panes, tree and focus
// request, but not the font size.
beforeEach(() => store().clearAllPanes());

describe('opening panes', () => {
  it('puts each new pane behind the active one and shares the split equally', () => {
    const a = store().addPane('a');
    store().addPane('b');
    expect(picture()).toEqual(['horizontal', 'a', 'b']);
    // Uneven shares first, so that the thirds below show that they were computed again when c came
    // in.
    store().updateSplitSizes(branch(store().splitTree).id, [70, 30]);
    // Adding b made it active; without this step c would land behind b.
    store().setActivePane(a);
    store().addPane('c');
    expect(picture()).toEqual(['horizontal', 'a', 'c', 'b']);
    expect(branch(store().splitTree).sizes).toEqual([100 / 3, 100 / 3, 100 / 3]);
  });

  it('focuses the pane of a pod that is open already', () => {
    const a = store().addPane('a');
    store().addPane('b');
    // No second pane is made for the same pod: the existing id comes back, and that pane becomes
    // active.
    expect(store().addPane('a')).toBe(a);
    expect(store()).toMatchObject({ activePane: a, mobileActiveIndex: 0 });
    expect(store().panes).toHaveLength(2);
  });

  it('wraps the whole layout when no pane has the focus', () => {
    store().addPane('a');
    store().addPane('b');
    // Without an active pane there is no split to join, so the old tree becomes the first half of
    // a new horizontal one.
    store().setActivePane(null);
    store().addPane('c');
    expect(picture()).toEqual(['horizontal', ['horizontal', 'a', 'b'], 'c']);
  });
});

describe('splitting and closing', () => {
  it('halves a share in place along the split, and in a new split across it', () => {
    const a = store().addPane('a');
    store().addPane('b');
    store().updateSplitSizes(branch(store().splitTree).id, [60, 40]);
    store().splitPane(a, 'horizontal', 'c');
    // The 60 of a is halved into 30 and 30 within the same split, while b keeps its 40.
    expect(branch(store().splitTree).sizes).toEqual([30, 30, 40]);
    // The parent runs horizontally, so a vertical split takes the place of a and holds both a and
    // d.
    store().splitPane(a, 'vertical', 'd');
    expect(picture()).toEqual(['horizontal', ['vertical', 'a', 'd'], 'c', 'b']);
    // With d gone its split has one child left and gives way to a, which stands directly in the
    // outer split again.
    store().removePaneByPodKey('d');
    store().removePane(a);
    expect(picture()).toEqual(['horizontal', 'c', 'b']);
    // The shares 30 and 40 are left of 70 and are scaled to 100: 42.9 and 57.1, rounded to 43 and
    // 57.
    expect(branch(store().splitTree).sizes.map(Math.round)).toEqual([43, 57]);
  });

  it('moves the focus to the pane opened first, and ends without a tree', () => {
    const a = store().addPane('a');
    store().addPane('b');
    const c = store().addPane('c');
    store().removePane(c);
    // The focus goes to a, the first in the list, although b is the neighbour of the closed pane.
    expect(store()).toMatchObject({ activePane: a, mobileActiveIndex: 0 });
    store().removePaneByPodKey('b');
    store().removePane(a);
    expect(store()).toMatchObject({ panes: [], activePane: null, splitTree: null, mobileActiveIndex: 0 });
  });
});

describe('who gets the keys', () => {
  it('is the pane that the user chose, each time anew', () => {
    const a = store().addPane('a');
    const first = store().focusRequest;
    expect(first).toEqual({ paneId: a });
    store().addPane('a');
    expect(store().focusRequest).toEqual(first);
    // Equal content in a new object: the changed identity is what tells the pane to take the focus
    // once more.
    expect(store().focusRequest).not.toBe(first);
  });

  it('is no pane after the active pod has ended, and the next pane after the user closed one', () => {
    const a = store().addPane('a');
    store().addPane('b');
    // The last pane added is the active one, so here the active pod ends and a becomes active
    // without a focus request.
    store().removePaneByPodKey('b');
    expect(store()).toMatchObject({ activePane: a, focusRequest: null });
    const c = store().addPane('c');
    store().removePane(c);
    expect(store().focusRequest).toEqual({ paneId: a });
  });

  it('is the active pane anew after the user closed another, whose button had the focus', () => {
    const a = store().addPane('a');
    const b = store().addPane('b');
    const before = store().focusRequest;
    // Closing a leaves b active, yet the request is made anew, since the close button had taken
    // the focus from b.
    store().removePane(a);
    expect(store().focusRequest).toEqual({ paneId: b });
    expect(store().focusRequest).not.toBe(before);
  });

  it('stays the same when another pod ends', () => {
    store().addPane('a');
    const b = store().addPane('b');
    // An inactive pane goes without the user's doing, so the request for b is carried over.
    store().removePaneByPodKey('a');
    expect(store().focusRequest).toEqual({ paneId: b });
  });
});

const leaf = (paneId: string) => ({ type: 'leaf', id: `of ${paneId}`, paneId });
/**
 * Draws from the tree alone: `picture` looks up pod keys in the store imported at the top, not in
 * a restarted one.
 */
const drawn = (node: SplitTreeNode): string =>
  node.type === 'leaf' ? node.paneId : `(${node.children.map(drawn).join(' ')})`;

describe('the stored layout', () => {
  // The store reads its storage while its module is evaluated. So the text must be stored first,
  // then the module cache emptied, and then the import repeated.
  const restart = async (stored: string) => {
    localStorage.setItem(KEY, stored);
    vi.resetModules();
    return (await import('./workspace-store.ts')).useWorkspaceStore.getState();
  };

  // Version 3 is dropped as a whole, so its font size of 20 falls back to 14. In version 4 just
  // the unusable list is lost and 20 stays.
  it.each([
    ['another version', JSON.stringify({ state: { terminalFontSize: 20, panes: [] }, version: 3 }), 14],
    [
      'panes that are no list',
      JSON.stringify({ state: { terminalFontSize: 20, panes: null }, version: 4 }),
      20,
    ],
    ['no JSON', '{"state":', 14],
  ])('%s still starts with a usable workspace', async (_name, stored, fontSize) => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    expect(await restart(stored)).toMatchObject({
      panes: [],
      terminalFontSize: fontSize,
      _hasHydrated: true,
    });
  });

  // In the third row the second a and the null are dropped. The lone size doesn't fit two
  // children, so a and b share equally, and c, which the tree lacks, is put beside them: ((a b)
  // c).
  it.each([
    ['no pane at all', { panes: [null, 3, { id: 'x' }] }, [], ''],
    [
      'a split without children',
      { panes: ['a'], splitTree: { type: 'split', id: 's' }, activePane: 'a' },
      ['a'],
      'a',
    ],
    [
      'a pane that the tree lacks, and one that it has twice',
      {
        panes: ['a', 'b', 'c'],
        activePane: 'gone',
        splitTree: { type: 'split', id: 's', children: [leaf('a'), leaf('a'), null, leaf('b')], sizes: [1] },
      },
      ['a', 'b', 'c'],
      '((a b) c)',
    ],
    ['no tree', { panes: ['a', 'b'], splitTree: 5, activePane: 7 }, ['a', 'b'], '(a b)'],
  ])('shows every pane that can be shown: %s', async (_what, { panes, ...layout }, shown, tree) => {
    // A string is short for a pane whose id and pod key are the same; other entries go in
    // unchanged, as damaged data.
    const stored = panes.map((pane) => (typeof pane === 'string' ? { id: pane, podKey: pane } : pane));
    const state = await restart(JSON.stringify({ state: { panes: stored, ...layout }, version: 4 }));
    expect(state.panes.map(({ id }) => id)).toEqual(shown);
    expect(state.splitTree ? drawn(state.splitTree) : '').toBe(tree);
    // An active pane that is unknown or no text, such as 'gone' or 7, gives way to the first pane,
    // or to null without panes.
    expect(state.activePane).toBe(shown[0] ?? null);
  });

  it('never revives a tree without panes', async () => {
    // The leaf names a pane that isn't in the list, so reading drops it. Had it stayed, the pane
    // added next could end up in a split beside it.
    const tree = { type: 'leaf', id: 'n', paneId: 'gone' };
    const state = await restart(JSON.stringify({ state: { panes: [], splitTree: tree }, version: 4 }));
    state.addPane('a');
    // Without a module reset in between, this import gives the restarted store itself; `state` is
    // a snapshot from before the pane was added.
    const { useWorkspaceStore: fresh } = await import('./workspace-store.ts');
    expect(fresh.getState().splitTree).toMatchObject({ type: 'leaf', paneId: fresh.getState().activePane });
  });
});
