// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { answerReaderQueries, isReadElsewhere } from './read-elsewhere.ts';

// Lets one window both ask and answer, and checks that another channel, a lost focus and an ended
// answerer each lead to false.
it('knows whether the user reads a channel in another window', async () => {
  // A reply is awaited however long it takes.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const focus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  const end = answerReaderQueries(3);
  expect(await isReadElsewhere(3)).toBe(true);

  const isReadNow = async (channelId: number) => {
    const answer = isReadElsewhere(channelId);
    // setImmediate isn't faked, so a reply gets a real turn of the event loop before the timeout
    // fires.
    await new Promise((resolve) => setImmediate(resolve));
    vi.runAllTimers();
    return answer;
  };
  expect(await isReadNow(4)).toBe(false);
  focus.mockReturnValue(false);
  expect(await isReadNow(3)).toBe(false);
  focus.mockReturnValue(true);
  end();
  expect(await isReadNow(3)).toBe(false);
});
