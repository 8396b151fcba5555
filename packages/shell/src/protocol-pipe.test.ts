/*
 * Runs the pipe and its splitter over in-memory streams, so a test plays the browser by writing
 * zero-ended texts.
 */
import { PassThrough } from 'node:stream';
import { expect, it } from 'vitest';
import { MessageSplitter, ProtocolPipe } from './protocol-pipe.ts';

it('finds each message, however the stream was cut', () => {
  // "é" takes two bytes in UTF-8, so with chunks of one byte a cut falls inside it. Decoding chunk
  // by chunk would garble it.
  const stream = Buffer.from('{"a":"é"}\0{}\0{"long":"xyz"}\0');
  for (let size = 1; size <= stream.length; size++) {
    const messages: string[] = [];
    const splitter = new MessageSplitter((text) => messages.push(text));
    for (let start = 0; start < stream.length; start += size)
      splitter.add(stream.subarray(start, start + size));
    expect(messages).toEqual(['{"a":"é"}', '{}', '{"long":"xyz"}']);
  }
});

it('settles every call: with its answer, with the refusal, and when the page or the browser is gone', async () => {
  const [toBrowser, fromBrowser] = [new PassThrough(), new PassThrough()];
  const pipe = new ProtocolPipe(toBrowser, fromBrowser);
  const unanswered = pipe.call('Page.reload', {}, 'closed');
  pipe.forget('closed');
  await expect(unanswered).rejects.toThrow('the page is gone');
  const calls = [pipe.call('Page.enable'), pipe.call('Page.reload', {}, 'session'), pipe.call('Page.close')];
  const outcomes = Promise.all(calls.map((call) => call.then(String, (failure: Error) => failure.message)));
  // The forgotten call used id 1, so these three have 2, 3 and 4. The answers come in reverse
  // order, and 4 gets none.
  fromBrowser.write('{"id":3,"error":{"message":"not allowed"}}\0{"id":2,"result":"fine"}\0');
  // Ended a turn later, so that both answers are read first.
  setImmediate(() => fromBrowser.destroy());
  expect(await outcomes).toEqual(['fine', 'Page.reload: not allowed', 'Page.close: the browser has ended']);
  await expect(pipe.call('Page.enable')).rejects.toThrow('has ended');
});
