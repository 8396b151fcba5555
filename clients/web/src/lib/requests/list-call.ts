// Fetches whole lists, page by page, until the service's total.

import {
  type DescMessage,
  type DescMethodUnary,
  fromBinary,
  type MessageInitShape,
  type MessageShape,
  toBinary,
} from '@bufbuild/protobuf';
import { askedWith } from '@corvantile/desktop-adapter/invoke.ts';
import { send } from './service-call.ts';

/** The fields that all paged lists have in their requests and replies. */
type PagedMethod<Request extends DescMessage, Reply extends DescMessage> = DescMethodUnary<Request, Reply> & {
  input: MessageShape<Request> extends { offset?: number; limit?: number } ? Request : never;
  output: MessageShape<Reply> extends { items: unknown[]; total: bigint } ? Reply : never;
};

/** The service may return fewer. */
const PAGE_SIZE = 500;
/** How often to start again when the list changes between its pages. */
const ATTEMPTS = 3;

/**
 * A list as one encoded reply, for a state cache: all items, or a single page if `fields` has an offset or a limit. If the
 * list grows or shrinks meanwhile, it is fetched again: otherwise an item might be missing or in it twice.
 */
export async function callListRaw<Request extends DescMessage, Reply extends DescMessage>(
  method: PagedMethod<Request, Reply>,
  fields: MessageInitShape<Request> & { offset?: number; limit?: number },
): Promise<Uint8Array> {
  const read = (page: { offset?: number; limit?: number }) => send<Request>(method, { ...fields, ...page });
  if (fields.offset !== undefined || fields.limit !== undefined) return read({});

  for (let attempt = 1; ; attempt++) {
    const first = await read({ limit: PAGE_SIZE });
    const whole = decode(method, first);
    const { total } = whole;
    let pages = 1;
    let changed = false;
    while (whole.items.length < total && !changed) {
      const next = decode(method, await read({ limit: PAGE_SIZE, offset: whole.items.length }));
      changed = next.total !== total && attempt < ATTEMPTS;
      if (next.items.length === 0) break;
      whole.items.push(...next.items);
      pages++;
    }
    if (changed) continue;
    return pages === 1 ? first : askedWith(first, toBinary<DescMessage>(method.output, whole));
  }
}

/** The same, with the reply decoded. */
export async function callList<Request extends DescMessage, Reply extends DescMessage>(
  method: PagedMethod<Request, Reply>,
  fields: MessageInitShape<Request> & { offset?: number; limit?: number },
): Promise<MessageShape<Reply>> {
  return fromBinary<Reply>(method.output, await callListRaw(method, fields));
}

/** Whether so many items, each read by itself, take no more requests than a list of that length. */
export function isReadOneByOne(count: number, listLength: number): boolean {
  return count > 0 && count * PAGE_SIZE <= listLength;
}

function decode<Reply extends DescMessage>(method: { output: Reply }, reply: Uint8Array) {
  return fromBinary(method.output, reply) as MessageShape<Reply> & { items: unknown[]; total: bigint };
}
