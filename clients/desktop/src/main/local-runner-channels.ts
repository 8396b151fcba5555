// What windows ask about this machine's runner beside the core's own methods.

import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { ChannelGroup } from './channel-group.ts';

export function registerLocalRunnerChannels(core: NativeCore, channels: ChannelGroup): void {
  channels.handle('localRunner:release', () => core.runnerRelease());
  channels.handle('localRunner:registration', () => core.runnerRegistration());
}
