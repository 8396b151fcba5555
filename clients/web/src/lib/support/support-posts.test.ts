// @vitest-environment jsdom
import { SupportTicketService } from '@corvantile/schema/support_ticket';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openScriptedWindow, type ScriptedHost } from '@/lib/session/testing/scripted-host.ts';
import { addSupportTicketMessage, createSupportTicket } from './support-posts.ts';

/**
 * Renamed because the functions under test are imported under the same names.
 */
const { createSupportTicket: create, ...methods } = SupportTicketService.method;
const {
  addSupportTicketMessage: add,
  presignAttachmentUpload: presign,
  associateAttachments: associate,
} = methods;

const put = vi.fn<typeof fetch>();
const stored = (status = 200) => new Response(null, { status });
const fields = { title: 'Tides', category: 'bug', content: 'High is low', priority: 'low' };
/**
 * Each file is two bytes long. Only the first has a type, so the other two exercise the fallback
 * content type.
 */
const files = ['a', 'b', 'c'].map(
  (name) => new File(['12'], name, { type: name === 'a' ? 'image/png' : '' }),
);

let host: ScriptedHost;
beforeEach(async () => {
  // A new host for each test, so its recorded calls and requests start empty.
  host = await openScriptedWindow();
  host.answer(create, { id: 4n });
  host.answer(add, { id: 9n });
  // Both values carry the file name, so the expectations can tell which file a request was for.
  host.answer(presign, ({ filename }) => ({ putUrl: `https://store/${filename}`, storageKey: filename }));
  host.answer(associate, {});
  // The reset also drops one-time replies that an earlier test left unused.
  put.mockReset().mockImplementation(async () => stored());
  vi.stubGlobal('fetch', put);
});
afterEach(() => vi.unstubAllGlobals());

it('puts the files of a message into storage one by one, then attaches them together', async () => {
  await addSupportTicketMessage(4, 'Look', files);
  // The first call, which creates the message, is cut off. Uploads go through `fetch`, so they
  // don't appear in this list.
  expect(host.called.slice(1)).toEqual([...files.map(() => presign.name), associate.name]);
  expect(put.mock.calls.map(([url, init]) => [url, init?.method, init?.headers])).toEqual([
    ['https://store/a', 'PUT', { 'Content-Type': 'image/png' }],
    ['https://store/b', 'PUT', { 'Content-Type': 'application/octet-stream' }],
    ['https://store/c', 'PUT', { 'Content-Type': 'application/octet-stream' }],
  ]);
  // 9 is the id from the reply to the new message, so each file is tied to that message and not
  // just to ticket 4.
  expect(host.requests(presign).map(({ messageId }) => messageId)).toEqual([9n, 9n, 9n]);
  expect(host.requests(associate)[0]?.attachments.map(({ messageId, size }) => [messageId, size])).toEqual(
    files.map(() => [9n, 2n]),
  );
});

it('ends with the first file that fails, and attaches none', async () => {
  // File a is stored and b is refused. A third upload would succeed by default, so only stopping
  // at b keeps the count at 2.
  put.mockResolvedValueOnce(stored()).mockResolvedValueOnce(stored(403));
  await expect(createSupportTicket({ ...fields, files })).rejects.toThrow(
    'attachment upload failed for b: 403',
  );
  expect([put.mock.calls.length, host.requests(associate).length]).toEqual([2, 0]);
});
