import { expect, test } from 'vitest';
import { StandInApp } from '../stand-ins/stand-in-app.ts';
import { StandInCore } from '../stand-ins/stand-in-core.ts';
import { setupChannelReading } from './channel-reading.ts';
import { WindowRegistry } from './window-registry.ts';

const WINDOW = { width: 1, height: 1, minWidth: 1, minHeight: 1, title: '' };

test('a channel counts as seen for as long as one window shows it', () => {
  const [app, core] = [new StandInApp(), new StandInCore()];
  const { watch } = setupChannelReading(core, new WindowRegistry());
  const [main, popout] = [app.createWindow(WINDOW), app.createWindow(WINDOW)];
  watch('appSelectChannel', main, [5]);
  watch('appSetCurrentChannel', popout, [8]);
  watch('appSetCurrentChannel', main, [null]);
  watch('appSetCurrentChannel', main, [8]);
  popout.losePage();
  main.losePage();
  // One entry for each change: main shows 5, popout adds 8, main leaves 5, main joins popout on 8
  // (named once), popout goes while main still shows 8, and main goes last.
  expect(core.calls).toEqual(['5', '5,8', '8', '8', '8', ''].map((shown) => `appShowChannels ${shown}`));
});

test('what is read in one window is reported to every window once the core knows it', () => {
  const [app, core, registry] = [new StandInApp(), new StandInCore(), new WindowRegistry()];
  const { watch } = setupChannelReading(core, registry);
  const [reading, other] = [app.createWindow(WINDOW), app.createWindow(WINDOW)];
  for (const window of [reading, other]) registry.register(window, 'secondary');
  const ended = watch('appChannelClearUnread', reading, [8]);
  // `watch` only hands back what is to run after the call. Announcing at once would send the state
  // from before the core has changed it.
  expect(other.pushes).toEqual([]);
  ended?.();
  const snapshot = '{"domain":"channelReading","state":[4,2]}';
  expect(other.pushed('realtime:state-sync')).toEqual([snapshot]);
});
