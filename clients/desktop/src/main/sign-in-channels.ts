// A sign-in link may come from an untrusted source: before a window accepts its session, it can ask to which account
// that belongs.

import type { NativeCore } from '@corvantile/core/native-core.ts';
import type { ChannelGroup } from './channel-group.ts';

export function registerSignInChannels(core: NativeCore, channels: ChannelGroup): void {
  channels.handle('session:accountOf', (_caller, token: unknown) => {
    if (typeof token !== 'string' || token === '') throw new Error('session:accountOf needs a token.');
    return core.accountOf(token);
  });
}
