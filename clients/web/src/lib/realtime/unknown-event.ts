// A newer service may send events that this version doesn't know: one line in the log, and on.

import { logger } from '@corvantile/desktop-adapter/window-logger.ts';

export function logUnknownEvent(type: string): void {
  logger.debug('realtime', `ignored an event of the unknown type "${type}"`);
}
