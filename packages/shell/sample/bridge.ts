// Gives the sample's page all of its channels.
import type { PageChannels } from '../src/page-channels.ts';

export default function exposeSample(channels: PageChannels): void {
  channels.expose('sample', {
    request: channels.request,
    onPush: channels.onPush,
    startArguments: channels.startArguments,
    atStart: channels.readSync('settings'),
  });
}
