// Hands texts to a function `shellDeliver` of a page or a worker, through the browser's protocol.

import type { ProtocolPipe } from './protocol-pipe.ts';

const LENGTHS = 1021;

/**
 * The text stands in a comment. The browser keeps every text in quotation marks and compares each new one with those of
 * its length, and whole scripts as well: whoever was given much would get slower and slower.
 */
export function deliverByScript(
  pipe: ProtocolPipe,
  sessionId: string | undefined,
  contextId?: number,
): (base64: string) => Promise<unknown> {
  const context = contextId === undefined ? '' : `"contextId":${contextId},`;
  const before = `{${context}"silent":true,"returnByValue":true,"expression":"shellDeliver(()=>{/*`;
  let deliveries = 0;
  return (base64) => {
    const otherLength = ' '.repeat(++deliveries % LENGTHS);
    return pipe.callWithText('Runtime.evaluate', `${before}${base64}*/})${otherLength}"}`, sessionId);
  };
}
