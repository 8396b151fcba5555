// @vitest-environment jsdom
// Texts that two users edit at the same time.

import { serviceErrorToError } from '@corvantile/state/service-error/service-error.ts';
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import {
  hasArrived,
  isOverwritten,
  isSameText,
  mergeDocumentTexts,
} from '@/components/block-editor/document-versions.ts';
import { draftKeyOf } from './draft-storage.ts';
import { useAutosave } from './use-autosave.ts';

// Unmounting also runs the hook's clean-up, which flushes what is unsaved. The module's map of
// texts outlives a test, though, so each test uses a key of its own.
afterEach(cleanup);

/**
 * Each id is both the identity of a block and its text. The same ids give the same string, so
 * whole documents can be compared with `toBe`.
 */
const documentOf = (...ids: string[]) =>
  JSON.stringify(
    ids.map((id) => ({ id, type: 'paragraph', content: [{ type: 'text', text: id, styles: {} }] })),
  );

/** A text with the options that the page of a ticket uses, and the service that stores it. */
function openShared(key: string, text: string) {
  // `held` is what the service has now. A test that assigns it plays another user's save, and a
  // `rerender` with it plays the moment this screen hears of that save.
  const service = { held: text };
  const save = vi.fn(async (saved: string) => {
    service.held = saved;
  });
  // The pause is longer than a test with real timers takes, so nothing is saved until the test
  // calls `retry`, which flushes at once.
  const options = {
    delayMs: 60_000,
    save,
    merge: mergeDocumentTexts,
    isOverwritten,
    hasArrived,
    isSame: isSameText,
    // Reads `held` when called, so a save finds what another user has stored even if the screen
    // was not rendered with it.
    latest: async () => service.held,
  };
  // The hook's `stored` argument is the render prop, while the key and the options stay as they
  // were at the first render.
  const shown = renderHook((stored: string) => useAutosave(key, stored, options), { initialProps: text });
  return { service, save, ...shown };
}

// There is no `latest` here: the hook learns of the other user's text only through the render
// prop.
it('merges the user’s changes with what another user has saved meanwhile', async () => {
  const save = vi.fn(async (_text: string) => {});
  const { result, rerender } = renderHook(
    (stored: string) => useAutosave('document', stored, { delayMs: 60_000, save, merge: mergeDocumentTexts }),
    { initialProps: documentOf('first') },
  );
  act(() => result.current.write(documentOf('first', 'mine')));
  rerender(documentOf('first', 'theirs'));
  // The asynchronous `act` waits for the promises that the flush starts, so the save has been
  // called and has settled before the next line looks at it.
  await act(async () => result.current.retry());
  const saved = JSON.parse(save.mock.lastCall![0]) as { id: string }[];
  // Both users add a block after `first`. Sorting leaves open which of the two comes first.
  expect(saved.map(({ id }) => id).toSorted()).toEqual(['first', 'mine', 'theirs']);

  // A block that the other user has deleted since stays deleted.
  rerender(documentOf('first', 'mine'));
  // The stored text lacks `theirs` now, and the new text is typed on top of that. The save must
  // equal what was typed, which shows that the earlier merge does not bring the block back.
  act(() => result.current.write(documentOf('first', 'mine', 'more')));
  await act(async () => result.current.retry());
  expect(save).toHaveBeenLastCalledWith(documentOf('first', 'mine', 'more'));
});

// Whether a block that is missing from the service was overwritten or deleted depends on the time
// since the save: right after it, the block is restored; a minute later, its absence is accepted.
it('saves again what another user has overwritten at the same time, but not what they delete later', async () => {
  const save = vi.fn(async (_text: string) => {});
  const options = { delayMs: 60_000, save, merge: mergeDocumentTexts, isOverwritten };
  const { result, rerender } = renderHook((stored: string) => useAutosave('at once', stored, options), {
    initialProps: documentOf('first'),
  });
  const saveMine = async () => {
    act(() => result.current.write(documentOf('first', 'mine')));
    await act(async () => result.current.retry());
  };
  await saveMine();
  rerender(documentOf('first', 'theirs'));
  // Nothing was typed since the save. `show` got the merged text from `rebase` during the render
  // and wrote it to the saver, so it is already on the screen and waits to be saved.
  expect(result.current.text).toContain('mine');
  await act(async () => result.current.retry());
  const saved = JSON.parse(save.mock.lastCall![0]) as { id: string }[];
  expect(saved.map(({ id }) => id).toSorted()).toEqual(['first', 'mine', 'theirs']);

  rerender(save.mock.lastCall![0]);
  // Only the clock is replaced. Timers and promises stay real, so `act` goes on working while a
  // minute seems to have passed.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  rerender(documentOf('first', 'theirs'));
  expect(result.current.text).toBe(documentOf('first', 'theirs'));
  vi.useRealTimers();
});

const idsIn = (text: string): string[] => JSON.parse(text).map(({ id }: { id: string }) => id);

// The change is typed and then undone. The text to send equals both the fetched and the shown one,
// the case in which `#save` skips the call, as sending it could only overwrite what others save
// meanwhile.
it('does not save a text that the service already has', async () => {
  const { save, result } = openShared('unchanged', documentOf('first'));
  act(() => result.current.write(documentOf('first', 'mine')));
  act(() => result.current.write(documentOf('first')));
  await act(async () => result.current.retry());
  expect(save).not.toHaveBeenCalled();
});

it('saves again what another user has overwritten after the screen has closed', async () => {
  vi.useFakeTimers();
  const { service, result, unmount } = openShared('closed', documentOf('first'));
  act(() => result.current.write(documentOf('first', 'mine')));
  unmount();
  // Long enough for the save that `unmount` starts, but shorter than the 3 seconds after which the
  // first check for an overwritten save runs.
  await vi.advanceTimersByTimeAsync(1000);
  expect(idsIn(service.held)).toEqual(['first', 'mine']);
  service.held = documentOf('first', 'theirs');
  // Leaves room for two waits in a row: up to 3 seconds until a check fetches the other user's
  // text, then the 60 seconds of pause before the merged text is saved.
  await vi.advanceTimersByTimeAsync(120_000);
  expect(idsIn(service.held).toSorted()).toEqual(['first', 'mine', 'theirs']);
  vi.useRealTimers();
});

it('saves again what another user has overwritten with the text from before', async () => {
  const { service, result, rerender } = openShared('same text', documentOf('first'));
  act(() => result.current.write(documentOf('first', 'mine')));
  await act(async () => result.current.retry());
  // The screen sees its own save at the service before the old text returns. The next render is
  // therefore a real step back, not a prop that lags behind the save.
  rerender(service.held);
  service.held = documentOf('first');
  rerender(service.held);
  await act(async () => result.current.retry());
  expect(idsIn(service.held)).toEqual(['first', 'mine']);
});

// The other user's text lacks `one`, which was saved 20 seconds earlier. In the test on deletions,
// 4 seconds are enough for a missing block to count as deleted. Here a save has failed in between,
// which `#settle` reports to the versions with `missService`, and `one` has to come back.
it('saves again what another user has overwritten while the service was out of reach', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { service, save, result, rerender } = openShared('out of reach', documentOf('first'));
  const write = async (...ids: string[]) => {
    act(() => result.current.write(documentOf(...ids)));
    await act(async () => result.current.retry());
  };
  await write('first', 'one');
  rerender(service.held);
  // Replaces the implementation for one call only: `held` stays as it was, and the save after it
  // stores its text again.
  save.mockRejectedValueOnce(serviceErrorToError({ kind: 'network', message: 'broken line' }));
  vi.setSystemTime(Date.now() + 5000);
  await write('first', 'one', 'two');
  service.held = documentOf('first', 'theirs');
  vi.setSystemTime(Date.now() + 15_000);
  await write('first', 'one', 'two', 'three');
  expect(idsIn(service.held).toSorted()).toEqual(['first', 'one', 'theirs', 'three', 'two']);
  vi.useRealTimers();
});

// Both users fill the same empty paragraph. With no time between the saves, `Port 1` and `Port 2`
// are two contributions and both digits stay. After 5 seconds the second is taken as a correction
// of the first, and only the 2 is left.
it.each([
  ['at the same time', 0, ['1', '2']],
  ['later, as a correction', 5000, ['2']],
])('tells similar text of two users apart from a correction: %s', async (_when, after, numbers) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  // `documentWith` is declared further down. That works because this callback runs only after the
  // whole module has been evaluated.
  const { service, result, rerender } = openShared(`alike ${after}`, documentWith(''));
  act(() => result.current.write(documentWith('Port 1')));
  await act(async () => result.current.retry());
  vi.setSystemTime(Date.now() + after);
  service.held = documentWith('Port 2');
  rerender(service.held);
  await act(async () => result.current.retry());
  const saved: string = JSON.parse(service.held)[0].content[0].text;
  expect(saved.match(/\d/g)?.toSorted()).toEqual(numbers);
  vi.useRealTimers();
});

// Two cases: first the screen hears of the deletion while nothing is unsaved, then the deletion is
// found only by the fetch before a save that carries new typing.
it('does not restore what another user has deleted shortly after the save, even while the user types on', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const { service, result, rerender } = openShared('deleted', documentOf('first'));
  const write = async (...ids: string[]) => {
    act(() => result.current.write(documentOf(...ids)));
    await act(async () => result.current.retry());
    // Shows each save as arrived, so the next change starts from a text on which the screen and
    // the service agree.
    rerender(service.held);
  };
  // The colleague's text keeps `first`, drops the other blocks and adds an empty paragraph, 4
  // seconds after the last save.
  const colleagueDeletes = () => {
    vi.setSystemTime(Date.now() + 4000);
    service.held = JSON.stringify([
      ...JSON.parse(documentOf('first')),
      { id: 'line', type: 'paragraph', content: [] },
    ]);
  };
  await write('first', 'one');
  await write('first', 'one', 'two');
  colleagueDeletes();
  rerender(service.held);
  expect(result.current.text).toBe(service.held);

  await write('first', 'one');
  colleagueDeletes();
  // The screen was not rendered with the deletion, so the typed text still contains `one`. Against
  // the fetched text, `more` is new and stays, while `one` was saved before and is gone from the
  // service, so it stays gone.
  await write('first', 'one', 'more');
  const ids = JSON.parse(service.held).map(({ id }: { id: string }) => id);
  expect(ids).toEqual(['first', 'line', 'more']);
  vi.useRealTimers();
});

it('fetches the latest text before each save, unless the window closes', async () => {
  const save = vi.fn(async (_text: string) => {});
  const latest = vi.fn(async () => documentOf('first', 'theirs'));
  const options = { delayMs: 60_000, save, merge: mergeDocumentTexts, latest };
  const { result } = renderHook(() => useAutosave('shared', documentOf('first'), options));
  act(() => result.current.write(documentOf('first', 'mine')));
  await act(async () => result.current.retry());
  expect(save.mock.lastCall![0]).toContain('theirs');

  // This fetch never ends. Only the promise that resolves on closing can end the wait in `#save`,
  // which then goes on without a newer text to merge with.
  latest.mockReturnValue(new Promise(() => {}));
  act(() => result.current.write(documentOf('first', 'last words')));
  await act(async () => void window.dispatchEvent(new Event('beforeunload')));
  expect(save.mock.lastCall![0]).toContain('last words');
});

// Counts three saves: one when the screen closes, one when the window closes, and one from the
// retry 10 seconds after a failure. Once that succeeds, none may follow in the rest of the minute.
it('retries after its screen has closed, and at the latest when the window closes', async () => {
  vi.useFakeTimers();
  const away = serviceErrorToError({ kind: 'http', status: 503, message: 'busy' });
  const save = vi.fn<(text: string) => Promise<void>>().mockRejectedValue(away);
  const { result, unmount } = renderHook(() => useAutosave('left', '', { delayMs: 800, save }));
  act(() => result.current.write('last words'));
  unmount();
  // Advancing by 0 lets the rejection settle, so the first save is over before the window closes.
  await vi.advanceTimersByTimeAsync(0);
  window.dispatchEvent(new Event('beforeunload'));
  await vi.advanceTimersByTimeAsync(0);
  expect(save).toHaveBeenCalledTimes(2);

  save.mockResolvedValue();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(save.mock.calls).toEqual(Array(3).fill(['last words']));
  vi.useRealTimers();
});

it('saves the last text when the window closes, even while an earlier save is running', async () => {
  // Closing flushes the texts of the current user in this window, also those left by an earlier
  // call. Each call therefore has its own key and its own `save`, so that only its own saves are
  // counted.
  const closeWhileSaving = async (key: string, latest: () => Promise<string>) => {
    // Never settles, so the first save is still running when the window closes.
    const save = vi.fn((_text: string) => new Promise<void>(() => {}));
    const options = { delayMs: 60_000, save, merge: mergeDocumentTexts, latest };
    const { result } = renderHook(() => useAutosave(key, documentOf('first'), options));
    act(() => result.current.write(documentOf('first', 'mine')));
    await act(async () => result.current.retry());
    act(() => result.current.write(documentOf('first', 'mine', 'last')));
    await act(async () => void window.dispatchEvent(new Event('beforeunload')));
    return save.mock.calls.map(([text]) => JSON.parse(text).map(({ id }: { id: string }) => id));
  };
  const answered = await closeWhileSaving('answered', async () => documentOf('first', 'theirs'));
  expect(answered.at(-1).toSorted()).toEqual(['first', 'last', 'mine', 'theirs']);
  // The latest text is still being fetched: only the last text is saved, so that no older one overwrites it.
  const unanswered = await closeWhileSaving('unanswered', () => new Promise(() => {}));
  expect(unanswered).toEqual([['first', 'mine', 'last']]);
});

it('continues in the next window with a text that could not be saved, and merges it with what others have saved since', async () => {
  const save = vi.fn().mockRejectedValueOnce(new Error('busy'));
  const options = { delayMs: 60_000, save, merge: mergeDocumentTexts };
  const { result } = renderHook(() => useAutosave('refused', documentOf('first'), options));
  act(() => result.current.write(documentOf('first', 'mine')));
  await act(async () => result.current.retry());
  // No reply comes before the window closes, so this window can't learn the outcome. Closing must
  // put the text on the disk as one that no window saves any more.
  save.mockReturnValue(new Promise(() => {}));
  act(() => result.current.write(documentOf('first', 'mine', 'more')));
  await act(async () => void window.dispatchEvent(new Event('beforeunload')));
  cleanup();

  // A fresh copy of the module stands for the next window: its map is empty, while the browser's
  // storage still holds what the first one left.
  vi.resetModules();
  const next = await import('./use-autosave.ts');
  const openNext = () =>
    renderHook(() => next.useAutosave('refused', documentOf('first', 'theirs'), options)).result;
  const back = openNext();
  // The text is taken over as it was typed, without `theirs`. Merging waits until the next save.
  expect(back.current.text).toBe(documentOf('first', 'mine', 'more'));
  save.mockReset().mockResolvedValue(undefined);
  await act(async () => back.current.retry());
  const saved = JSON.parse(save.mock.lastCall![0]) as { id: string }[];
  expect(saved.map(({ id }) => id).toSorted()).toEqual(['first', 'mine', 'more', 'theirs']);
  cleanup();
  // Nothing is left on the disk or in the map after the save, so the screen shows just what it is
  // given. The mocked `save` stores nothing, which is why `mine` is absent.
  expect(openNext().current.text).toBe(documentOf('first', 'theirs'));
});

it('continues with a text that an earlier version has stored', async () => {
  const base = documentOf('first');
  const [sent, text] = [documentOf('first', 'mine'), documentOf('first', 'mine', 'more')];
  const stored = JSON.stringify({ text, base, unanswered: { sent, base: sent } });
  // Has to be stored before the hook is rendered, as the text is taken over when the screen
  // attaches. Here `unanswered` is a single object, which `readTexts` wraps in a list.
  window.localStorage.setItem(draftKeyOf('refused-texts', 'older'), stored);
  const { service, result } = openShared('older', sent);
  expect(result.current.text).toBe(text);
  await act(async () => result.current.retry());
  expect(service.held).toBe(text);
});

/**
 * One block with a fixed id, so changes by two users meet within the same paragraph and have to be
 * merged by words, not by blocks.
 */
const documentWith = (text: string) =>
  JSON.stringify([{ id: 'one', type: 'paragraph', content: [{ type: 'text', text, styles: {} }] }]);

it('duplicates nothing when the reply to a save was lost and the user types on', async () => {
  let held = documentWith('Good');
  const save = vi.fn(async (text: string) => {
    held = text;
    // The mock counts a call before it runs it, so the length is 1 during the first save. That one
    // reaches the service and only its reply is lost.
    if (save.mock.calls.length === 1) throw serviceErrorToError({ kind: 'network', message: 'broken line' });
  });
  const options = { delayMs: 60_000, save, merge: mergeDocumentTexts, latest: async () => held };
  const { result } = renderHook(() => useAutosave('unanswered save', documentWith('Good'), options));
  for (const text of ['Good morning', 'Good morning to all']) {
    act(() => result.current.write(documentWith(text)));
    await act(async () => result.current.retry());
  }
  expect(held).toBe(documentWith('Good morning to all'));
});

// The service no longer holds exactly what was sent: `everybody` was added to it. `morning` must
// still be recognised as this user's own word and appear once.
it('duplicates nothing when the reply was lost and another user edits the text before the retry', async () => {
  const { service, save, result } = openShared('seen by others', documentWith('Good'));
  save.mockImplementationOnce(async (text) => {
    service.held = text;
    throw serviceErrorToError({ kind: 'network', message: 'broken line' });
  });
  act(() => result.current.write(documentWith('Good morning')));
  await act(async () => result.current.retry());
  service.held = documentWith('Good morning everybody');
  act(() => result.current.write(documentWith('Good morning to all')));
  await act(async () => result.current.retry());
  const words = JSON.parse(service.held)[0].content[0].text.match(/\w+/g);
  expect(words.toSorted()).toEqual(['Good', 'all', 'everybody', 'morning', 'to']);
});

it('saves the last text again when an earlier save reaches the service late, and duplicates nothing', async () => {
  const broken = serviceErrorToError({ kind: 'network', message: 'broken line' });
  const { service, save, result, rerender } = openShared('late save', documentWith('Good'));
  // The first two saves fail without changing `held`; the third stores the full text. The loop
  // below then lets the failed ones arrive after all, the second before the first.
  save.mockRejectedValueOnce(broken).mockRejectedValueOnce(broken);
  for (const text of ['Good morning', 'Good morning to all', 'Good morning to all of you']) {
    act(() => result.current.write(documentWith(text)));
    await act(async () => result.current.retry());
  }
  for (const late of ['Good morning to all', 'Good morning']) {
    service.held = documentWith(late);
    rerender(service.held);
    await act(async () => result.current.retry());
    expect(service.held).toBe(documentWith('Good morning to all of you'));
    rerender(service.held);
  }
});

it('saves only once when two users have edited the same paragraph', async () => {
  const { service, save, result, rerender } = openShared('paragraph', documentWith('low tide'));
  act(() => result.current.write(documentWith('At low tide children swim')));
  service.held = documentWith('low tide today');
  // The first round saves the merged text. The other two must find nothing left to save, or the
  // merge would feed on its own result.
  for (let round = 0; round < 3; round++) {
    await act(async () => result.current.retry());
    rerender(service.held);
  }
  expect(save.mock.calls).toEqual([[documentWith('At low tide today children swim')]]);
});

it('saves in another window what a closed window could not save, without losing it in an earlier save', async () => {
  const held: { name: string }[] = [];
  // A requested lock is recorded as held and never released, so unmounting a screen does not make
  // its window look closed.
  const locks = { request: async (name: string) => void held.push({ name }), query: async () => ({ held }) };
  vi.stubGlobal('navigator', Object.assign(Object.create(window.navigator), { locks }));
  const service = { held: documentOf('first') };
  const save = async (text: string) => {
    service.held = text;
  };
  const refuse = () => Promise.reject(serviceErrorToError({ kind: 'http', status: 503, message: 'busy' }));
  const openWindow = async (saveHere: typeof save) => {
    // Each call loads the modules anew, so each window has its own map of texts, while both share
    // the browser's storage and the service.
    vi.resetModules();
    const { useAutosave: use } = await import('./use-autosave.ts');
    const latest = async () => service.held;
    const options = { delayMs: 60_000, merge: mergeDocumentTexts, latest, save: saveHere };
    const { result, unmount } = renderHook(() => use('two windows', documentOf('first'), options));
    const write = async (...ids: string[]) => {
      act(() => result.current.write(documentOf(...ids)));
      await act(async () => result.current.retry());
    };
    return { result, unmount, write };
  };
  const heldIds = () => JSON.parse(service.held).map(({ id }: { id: string }) => id);

  const closed = await openWindow(refuse);
  await closed.write('first', 'closed');
  const other = await openWindow(save);
  await other.write('first', 'other');
  // The refused text still belongs to a window that shows it, so the other one saves only its own
  // and leaves that entry alone.
  expect(heldIds()).toEqual(['first', 'other']);

  // The flush on unmounting is refused again. With no screen left, `store` writes the entry
  // without a window, which makes it free to take over.
  await act(async () => closed.unmount());
  const key = Object.keys(window.localStorage).find((draftKey) => draftKey.includes('two windows'))!;
  // Browsers send this event only to the other windows of a site. Both windows are one page here,
  // so the test has to send it.
  act(() => void window.dispatchEvent(new StorageEvent('storage', { key })));
  await act(async () => other.result.current.retry());
  expect(heldIds().toSorted()).toEqual(['closed', 'first', 'other']);
  expect(window.localStorage.getItem(key)).toBeNull();
  vi.unstubAllGlobals();
});

// The closed window's save, `low tide today`, has reached the service without a reply, and its
// user then typed `, at noon`. This window adds `swim`. Each word must end up in the text once,
// whether or not this window has an unanswered save too.
it.each([
  ['that this window has not saved yet', false],
  ['whose save got no reply here either', true],
])(
  'duplicates nothing when a closed window got no reply to its save, in a text %s',
  async (_what, isSent) => {
    const { service, save, result } = openShared(`closed, ${isSent}`, documentWith('low tide'));
    const theirs = documentWith('low tide today');
    service.held = theirs;
    act(() => result.current.write(documentWith('low tide swim')));
    if (isSent) {
      save.mockImplementationOnce(async (text) => {
        service.held = text;
        throw serviceErrorToError({ kind: 'network', message: 'broken line' });
      });
      await act(async () => result.current.retry());
    }
    const draftKey = draftKeyOf('refused-texts', `closed, ${isSent}`);
    // Has no `window`, so it counts as abandoned. `unanswered` tells that `today` was already
    // sent, over `low tide`, and so must not be added again.
    const left = {
      id: 'closed',
      text: documentWith('low tide today, at noon'),
      base: documentWith('low tide'),
      unanswered: [{ sent: theirs, base: theirs, over: documentWith('low tide') }],
    };
    // After a save, the record already holds this window's own entry, which has to stay beside the
    // new one. Otherwise there may be no record yet.
    const { texts = [] } = JSON.parse(window.localStorage.getItem(draftKey) ?? '{}');
    window.localStorage.setItem(draftKey, JSON.stringify({ texts: [...texts, left] }));
    act(() => void window.dispatchEvent(new StorageEvent('storage', { key: draftKey })));
    await act(async () => result.current.retry());
    const words = JSON.parse(service.held)[0].content[0].text.split(/\W+/);
    expect(words.toSorted()).toEqual(['at', 'low', 'noon', 'swim', 'tide', 'today']);
  },
);
