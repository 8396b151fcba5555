// @vitest-environment jsdom
import { getAuthManager } from '@corvantile/desktop-adapter/service-registry.ts';
import { act, renderHook } from '@testing-library/react';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { openScriptedWindow } from '@/lib/session/testing/scripted-host.ts';
import { type AsyncData, type AsyncDataOptions, useAsyncData } from './use-async-data.ts';

/** Fetches that the test resolves, by the dependency with which they were started. */
function renderFetches(options: AsyncDataOptions = {}) {
  // A further fetch with the same id replaces the entry, so `answer` and `fail` settle the latest
  // one for that id.
  const fetches = new Map<string, PromiseWithResolvers<string>>();
  // Each render hands the hook a new function; `[id]` is what tells it whether something has
  // changed.
  const fetcher = (id: string) => () => {
    const reply = Promise.withResolvers<string>();
    fetches.set(id, reply);
    return reply.promise;
  };
  const view = renderHook(({ id }) => useAsyncData(fetcher(id), [id], options), {
    initialProps: { id: 'a' },
  });
  // The async `act` also waits for the promise's callbacks and the renders that they cause, so
  // tests can look at the result right after it.
  const answer = (id: string) => act(async () => fetches.get(id)?.resolve(`data of ${id}`));
  const fail = (id: string, reason: unknown) => act(async () => fetches.get(id)?.reject(reason));
  return { ...view, answer, fail };
}

test('an older reply that arrives after a newer one changes nothing', async () => {
  const onSuccess = vi.fn();
  const { result, rerender, answer } = renderFetches({ onSuccess });
  rerender({ id: 'b' });
  // The replies come in the reverse order of the requests. The late one must neither replace the
  // data nor call `onSuccess` a second time.
  await answer('b');
  await answer('a');
  expect(result.current).toMatchObject({ data: 'data of b', loading: false, isLoaded: true });
  expect(onSuccess).toHaveBeenCalledOnce();
});

test.each([
  [true, 'data of a'],
  [false, undefined],
])('with keepPreviousData %s a failed refetch leaves %s', async (keepPreviousData, data) => {
  const { result, answer, fail } = renderFetches({ keepPreviousData });
  await answer('a');
  let refetched: Promise<unknown> | undefined;
  // The braces keep the promise from being returned: `act` would then be asynchronous and would
  // have to be awaited.
  act(() => {
    refetched = result.current.refetch();
  });
  await fail('a', 'offline');
  // `refetch` resolves even when the fetch fails, with the failure as its value. The rejected
  // string arrives wrapped in an `Error`.
  await expect(refetched).resolves.toEqual(new Error('offline'));
  expect(result.current).toMatchObject({ data, loading: false, error: new Error('offline'), isLoaded: true });
});

test('renewing keeps a failure on the screen until the reply arrives', async () => {
  const { result, answer, fail } = renderFetches();
  await fail('a', 'offline');
  act(() => void result.current.renew());
  expect(result.current).toMatchObject({ loading: true, error: new Error('offline') });
  await answer('a');
  expect(result.current).toMatchObject({ data: 'data of a', error: undefined });
});

test('work that began with another dependency fetches again what is on show now', async () => {
  const { result, rerender, answer } = renderFetches();
  // This `refetch` belongs to the render with `a`. Called after the change to `b`, it has to ask
  // for `b`, whose new entry is the one that `answer('b')` settles.
  const { refetch } = result.current;
  rerender({ id: 'b' });
  act(() => void refetch());
  await answer('a');
  await answer('b');
  expect(result.current.data).toBe('data of b');
});

test('renewals that come faster than the answers show each answer, and none that is older than the last', async () => {
  // A list instead of the map by id: the four requests have the same dependencies, and each must
  // be answerable on its own. Index 0 is the first fetch, 1 to 3 are the renewals.
  const replies: PromiseWithResolvers<string>[] = [];
  const { result } = renderHook(() =>
    useAsyncData(() => {
      const reply = Promise.withResolvers<string>();
      replies.push(reply);
      return reply.promise;
    }),
  );
  const answer = (index: number) => act(async () => replies[index]?.resolve(`answer ${index}`));
  await answer(0);
  act(() => {
    for (let renewal = 0; renewal < 3; renewal++) void result.current.renew();
  });
  // Answer 1 is shown although two newer requests are still open. Once answer 3 has come, answer 2
  // is older than what is shown and is dropped.
  await answer(1);
  expect(result.current.data).toBe('answer 1');
  await answer(3);
  await answer(2);
  expect(result.current.data).toBe('answer 3');
});

test('what was asked for in the former organisation is fetched again when the dependencies stay', async () => {
  await openScriptedWindow();
  const { result, answer } = renderFetches();
  getAuthManager().cache.setCurrentOrganization({ id: 9, name: 'Paper Boats', slug: 'paper-boats' });
  // Settles the request from before the switch. Its data is dropped and the hook fetches again,
  // which puts a new entry under `a`; the second answer settles that one.
  await answer('a');
  expect(result.current).toMatchObject({ data: undefined, loading: true });
  await answer('a');
  expect(result.current).toMatchObject({ data: 'data of a', loading: false });
});

test('after unmounting nothing is reported any more', async () => {
  const onError = vi.fn();
  const { unmount, fail } = renderFetches({ onError });
  unmount();
  // The request outlives the component, so its failure still arrives, but must not reach
  // `onError`.
  await fail('a', new Error('late'));
  expect(onError).not.toHaveBeenCalled();
});

test('a disabled hook is idle', () => {
  expect(renderFetches({ enabled: false }).result.current.loading).toBe(false);
});

test('is loading from the first render with other dependencies on, before the browser paints it', () => {
  let choose: (id: number) => void = () => {};
  let shown: AsyncData<string> | undefined;
  renderHook(() => {
    const [id, setId] = useState(0);
    choose = setId;
    // The promise never settles, so `loading` can't end by a reply. `shown` holds what the latest
    // render returned.
    shown = useAsyncData(() => new Promise<string>(() => {}), [id], { enabled: id > 0 });
  });
  expect(shown?.loading).toBe(false);
  // `flushSync` has rendered the new state by the time it returns, so the check needs no waiting.
  flushSync(() => choose(1));
  expect(shown?.loading).toBe(true);
});
