// Hands packets to the function `shellDeliver` of a page's layer, in base64, through the browser's protocol.

import type { ProtocolPipe } from './protocol-pipe.ts';

const LENGTHS = 1021;

/**
 * The text stands in a comment. The browser keeps every text in quotation marks and compares each new one with those of
 * its length, and whole scripts as well: a page that has received a lot would get slower and slower.
 */
export function deliverByScript(
  pipe: ProtocolPipe,
  sessionId: string | undefined,
  contextId: number,
): (packets: Uint8Array) => Promise<unknown> {
  const before = `{"contextId":${contextId},"silent":true,"returnByValue":true,"expression":"shellDeliver(()=>{/*`;
  let deliveries = 0;
  return ({ buffer, byteOffset, length }) => {
    const base64 = Buffer.from(buffer, byteOffset, length).toString('base64');
    const otherLength = ' '.repeat(++deliveries % LENGTHS);
    return pipe.callWithText('Runtime.evaluate', `${before}${base64}*/})${otherLength}"}`, sessionId);
  };
}
