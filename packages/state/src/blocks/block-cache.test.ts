/*
 * Checks that the block cache ends in the right state from a log of numbered operations, from the
 * user's own batches, from fetched blocks and from catching up page by page. The rule behind most
 * cases is that an operation's number decides what is newer, not its arrival and not its clock
 * time. Small helpers build the operations, and a new cache is made before each test and shared
 * with those helpers. The last test replaces hand-made cases with seeded random ones: a model of
 * the service applies the log in order, and the cache must match it in the end.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import {
  ProjectLocalOpsRequestSchema,
  UpsertBlocksRequestSchema,
  UpsertRefsRequestSchema,
} from '@corvantile/schema/blockstore_state';
import { beforeEach, describe, expect, it } from 'vitest';
import { encodeMessage } from '../messages/encoded.ts';
import type { JsonObject } from '../messages/json-text.ts';
import { dice } from '../testing/dice.ts';
import { type AppliedOp, BlockCache, type FetchOps } from './block-cache.ts';
import { type Block, type BlockRef, blockRefToProto, blockToProto } from './block-records.ts';

const WORKSPACE = 'w';
/**
 * One second per number, so by default later operations also have later times: `time(1)` is one
 * second after the start of 1970.
 */
const time = (op: number) => new Date(op * 1000).toISOString();

/**
 * Uses the number as the time too; tests that need the two to disagree overwrite `applied_at`.
 */
function operation(id: number, op: string, forward: JsonObject): AppliedOp {
  return { id, workspace_id: WORKSPACE, op, forward, applied_at: time(id), actor_type: 'user', actor_id: 7 };
}

let cache: BlockCache;
beforeEach(() => {
  cache = new BlockCache();
});
const apply = (...ops: AppliedOp[]) => {
  for (const op of ops) cache.applyOp(op);
};
/**
 * The reference gets the number of its operation as its id, so `nest(7, 'a', 'b')` makes reference
 * 7 with the key 'b'.
 */
const nest = (id: number, to: string, order_key?: string) =>
  operation(id, 'addRef', { id, from: 'page', to, rel: 'nest', order_key });
/**
 * Plays the answer to a batch that this user sent: the operations as sent, and the numbers that
 * the log gave them, matched by position.
 */
const ownBatch = (
  ops: [op: string, payload: JsonObject][],
  result: MessageInitShape<typeof ProjectLocalOpsRequestSchema>['result'],
) =>
  cache.projectLocalOps(
    encodeMessage(ProjectLocalOpsRequestSchema, {
      request: {
        workspaceId: WORKSPACE,
        ops: ops.map(([op, payload]) => ({ op, payloadJson: JSON.stringify(payload) })),
      },
      result,
    }),
  );

it('orders children by key, then by id, keyless ones last', () => {
  // Key 'a' has 3 and 5, in order of id, key 'b' has 7, and 4 and 9 have no key: 3, 5, 7, 4, 9.
  apply(nest(7, 'a', 'b'), nest(3, 'b', 'a'), nest(9, 'c'), nest(4, 'd'), nest(5, 'e', 'a'));
  expect(cache.nestChildren('page')).toEqual([3, 5, 7, 4, 9]);
  expect(JSON.parse(cache.nestChildrenJson())).toEqual({ page: [3, 5, 7, 4, 9] });
  // 'aa' sorts between 'a' and 'b', so 4 moves from the keyless end to before 7.
  apply(
    operation(10, 'updateRef', { ref_id: 4, order_key: 'aa' }),
    operation(11, 'removeRef', { ref_id: 5 }),
  );
  expect(cache.nestChildren('page')).toEqual([3, 4, 7, 9]);
});

it('takes a deleted block’s references along, those that arrive later included', () => {
  // Backlinks of 'b' list the comment alone: the nesting reference 1 points to it as well but
  // doesn't count as one.
  apply(nest(1, 'b'), operation(2, 'addRef', { id: 2, from: 'c', to: 'b', rel: 'comments_on' }));
  expect(cache.backlinks('b')).toEqual([2]);
  // Operation 4 comes after the deletion but has a lower number, so its reference must not appear.
  apply(operation(5, 'deleteBlock', { id: 'b' }), nest(4, 'b'));
  expect([cache.nestChildren('page'), cache.backlinks('b'), cache.refs]).toEqual([[], [], {}]);
});

it('ignores operations without what they need', () => {
  // In order: no type, a reference id that is text, an unknown kind of operation, and an update of
  // a reference that doesn't exist.
  apply(
    operation(1, 'createBlock', { id: 'a' }),
    operation(2, 'addRef', { id: '2', from: 'a', to: 'b', rel: 'nest' }),
    operation(3, 'paintBlock', { id: 'a' }),
    operation(4, 'updateRef', { ref_id: 8, order_key: 'x' }),
  );
  expect(cache.blocks).toEqual({});
  expect(cache.nestChildrenIndex).toEqual({});
});

it('keeps fields of the wrong kind away from the screens', () => {
  // Each has the wrong kind: null or a list isn't an object, and a number isn't text. The block is
  // still made, with empty values in their place.
  const broken = { data: null, text: 7, meta: 'none' };
  apply(
    operation(1, 'createBlock', { id: 'a', type: 'task', ...broken, data: ['x'] }),
    operation(2, 'createBlock', { id: 'b', type: 'task', data: { title: 'Paint' }, text: 'Paint' }),
    operation(3, 'updateBlock', { id: 'b', type: 9, ...broken }),
    nest(4, 'a', 'b'),
    nest(5, 'b', 'a'),
    operation(6, 'updateRef', { ref_id: 5, order_key: 1, meta: null }),
  );
  const clean = { type: 'task', data: {}, text: null, meta: {} };
  expect(cache.blocks).toMatchObject({ a: clean, b: clean });
  expect(cache.ref(5)).toMatchObject({ order_key: null, meta: {} });
});

it('shows an own batch at once, without the references that the log has yet to number', () => {
  // Three operations but two numbers: the third has none and must have no effect. The `addRef` has
  // no id in its payload, so its reference can't be shown until the log brings it.
  ownBatch(
    [
      ['createBlock', { id: 'a', type: 'paragraph', text: 'hi' }],
      ['addRef', { from: 'page', to: 'a', rel: 'nest' }],
      ['updateBlock', { id: 'a', text: 'no number' }],
    ],
    { opIds: [41n, 42n] },
  );
  expect(cache.block('a')).toMatchObject({ type: 'paragraph', text: 'hi', updated_at: '' });
  expect(cache.refs).toEqual({});
  // Operations of others with lower numbers may still be on their way.
  expect(cache.lastOpId(WORKSPACE)).toBe(0n);
  // A replayed batch was applied before, so the deletion must not be applied on top of what is
  // there now.
  ownBatch([['deleteBlock', { id: 'a' }]], { opIds: [43n], wasReplay: true });
  expect(cache.block('a')).toBeDefined();
});

it('keeps the own edit of a field, and the edit of another field that came before it', () => {
  apply(operation(1, 'createBlock', { id: 'a', type: 'task', text: 'old', data: { done: false } }));
  // Number 9 is known before 8 arrives. For the text 9 wins although 8 comes later; 8 still sets
  // the data, which 9 didn't touch. So newness is kept for fields, not for the whole block.
  ownBatch([['updateBlock', { id: 'a', text: 'mine' }]], { opIds: [9n] });
  apply(operation(8, 'updateBlock', { id: 'a', text: 'theirs', data: { done: true } }));
  expect(cache.block('a')).toMatchObject({
    text: 'mine',
    data: { done: true },
    created_at: time(1),
    created_by: 7,
  });
});

it('shows again what was hidden from this user for a while', () => {
  apply(operation(1, 'createBlock', { id: 'a', type: 'page', text: 'Plan' }), nest(2, 'a'));
  // Operation 4 names no type, so it isn't enough to bring the deleted block back.
  apply(operation(3, 'deleteBlock', { id: 'a' }), operation(4, 'updateBlock', { id: 'a', text: 'late' }));
  expect(cache.blocks).toEqual({});
  // A newer update with the type and all other fields can stand for the whole block, so it shows
  // again. Its reference returns separately, under the same id 2.
  apply(operation(5, 'updateBlock', { id: 'a', type: 'page', text: 'Plan B', data: {}, meta: {} }));
  apply(operation(6, 'addRef', { id: 2, from: 'page', to: 'a', rel: 'nest' }));
  expect(cache.block('a')).toMatchObject({ type: 'page', text: 'Plan B' });
  expect(cache.nestChildren('page')).toEqual([2]);
});

it('keeps the time of creation when a block is created again', () => {
  apply(
    operation(1, 'createBlock', { id: 'a', type: 'page' }),
    operation(2, 'updateBlock', { id: 'a', text: 'x' }),
  );
  apply(operation(3, 'createBlock', { id: 'a', type: 'page' }));
  expect(cache.block('a')).toMatchObject({ created_at: time(1), updated_at: time(3) });
});

describe('catching up', () => {
  const log = Array.from({ length: 1200 }, (_, position) =>
    operation(position + 1, 'createBlock', { id: `b${position}`, type: 'paragraph' }),
  );
  // Numbers start at 1 and positions at 0, so slicing from `after` gives just the operations
  // numbered above it.
  const fetchOps = async (after: number, limit: number) => log.slice(after, after + limit);

  it('goes on to the end of the log', async () => {
    expect(await cache.catchUp(WORKSPACE, fetchOps)).toBe(1200);
    expect(cache.lastOpId(WORKSPACE)).toBe(1200n);
  });

  it('shares one run between calls that overlap, and looks again for the later one', async () => {
    const asked: number[] = [];
    const counted = (after: number, limit: number) => {
      asked.push(after);
      return fetchOps(after, limit);
    };
    await Promise.all([cache.catchUp(WORKSPACE, counted), cache.catchUp(WORKSPACE, counted)]);
    // One set of pages for both calls. Pages hold 500, and the third, with 200, is short and so
    // the last.
    expect(asked).toEqual([0, 500, 1000]);
    await cache.catchUp(WORKSPACE, counted);
    expect(asked.at(-1)).toBe(1200);
  });

  it('goes on from the last whole page after a failure', async () => {
    const asked: number[] = [];
    const fetchOnce = async (after: number, limit: number) => {
      asked.push(after);
      if (asked.length === 2) throw new Error('offline');
      return fetchOps(after, limit);
    };
    await expect(cache.catchUp(WORKSPACE, fetchOnce)).rejects.toThrow('offline');
    expect(await cache.catchUp(WORKSPACE, fetchOnce)).toBe(1200);
    // 500 is asked for twice: the first page was kept, the failed one is fetched again, and 0
    // isn't.
    expect(asked).toEqual([0, 500, 500, 1000]);
  });

  it('shows nothing again that was deleted later in the log', async () => {
    const title = (id: number) => operation(id, 'updateBlock', { id: 'page', text: `${id}` });
    // Fills three pages. These updates name no type and 'page' is never created, so they show no
    // block themselves.
    const past = Array.from({ length: 1200 }, (_, index) => title(index + 1));
    past[1] = operation(2, 'createBlock', { id: 'deleted', type: 'page' });
    past[2] = nest(3, 'deleted');
    past[3] = operation(4, 'createBlock', { id: 'kept', type: 'page' });
    past[4] = nest(5, 'kept');
    // The deletion is in the third page, and the creation in the first. Showing pages as they come
    // would make the block appear in between.
    past[1100] = operation(1101, 'deleteBlock', { id: 'deleted' });
    const seen: unknown[] = [];
    const look = () => seen.push([Object.keys(cache.blocks).sort(), cache.nestChildren('page')]);
    let isOffline = true;
    const fetchOps: FetchOps = async (after, limit) => {
      look();
      if (after === 500 && isOffline) throw new Error('offline');
      // Another user creates a page at this moment.
      if (after === 500)
        apply(operation(1201, 'createBlock', { id: 'new', type: 'page' }), nest(1202, 'new'));
      return past.slice(after, after + limit);
    };
    await expect(cache.catchUp(WORKSPACE, fetchOps)).rejects.toThrow('offline');
    isOffline = false;
    await cache.catchUp(WORKSPACE, fetchOps);
    look();
    // One look per fetch, at 0, 500 (which fails), 500 again and 1000, and one after the end. Live
    // operations show at once, while the log's pages stay hidden until the last one is in.
    expect(seen).toEqual([
      [[], []],
      [[], []],
      [[], []],
      [['new'], [1202]],
      [
        ['kept', 'new'],
        [5, 1202],
      ],
    ]);
  });
});

it('shows and keeps what others write after the service’s clock was set back', () => {
  const write = (id: number, text: string, at: number) =>
    apply({ ...operation(id, 'updateBlock', { id: 'a', text }), applied_at: time(at) });
  const fetch = (text: string, at: number, knownOp: bigint) => {
    const block = { id: 'a', workspaceId: WORKSPACE, type: 'paragraph', text, updatedAt: time(at) };
    cache.upsertBlocks(encodeMessage(UpsertBlocksRequestSchema, { blocks: [block], knownOp }));
  };
  write(1, 'noon', 5000);
  fetch('noon', 5000, 1n);
  // Operation 2 is written 3600 seconds before operation 1 by the clock, but has the higher number
  // and must win.
  write(2, 'noon, pier two', 1400);
  expect(cache.block('a')?.text).toBe('noon, pier two');
  fetch('noon, pier two, or later', 1401, 2n);
  expect(cache.block('a')?.text).toBe('noon, pier two, or later');
  // An answer that knows operation 1 only: its time, 5000, is later than 1401, yet it must not
  // undo what operation 2 and the answer after it brought.
  fetch('noon', 5000, 1n);
  expect(cache.block('a')?.text).toBe('noon, pier two, or later');
});

/** The service: applies operations in order, one after the other, and can be asked for its blocks at any time. */
class Service {
  readonly log: AppliedOp[] = [];
  readonly blocks = new Map<string, Block>();
  readonly refs = new Map<number, BlockRef>();
  /** By so many seconds the service's clock was set back. */
  clockBack = 0;

  apply(op: string, forward: JsonObject): AppliedOp {
    const id = this.log.length + 1;
    // Time normally runs one second per operation; `clockBack` makes newer operations look older
    // than earlier ones.
    const entry = { ...operation(id, op, forward), applied_at: time(1000 + id - this.clockBack) };
    this.log.push(entry);
    // Builds its state by replaying the log from the start, in order. It uses the cache's own
    // code, so what the test compares is the effect of disorder, not the meaning of single
    // operations.
    const reference = new BlockCache();
    for (const past of this.log) reference.applyOp(past);
    this.blocks.clear();
    this.refs.clear();
    for (const block of Object.values(reference.blocks)) this.blocks.set(block.id, block);
    for (const ref of Object.values(reference.refs)) this.refs.set(ref.id, ref);
    return entry;
  }

  /** What it answers to a client that knows this operation. */
  encoded(known: number) {
    // The blocks are the service's present ones, while the number says how far the asking client
    // had got.
    const knownOp = BigInt(known);
    const [blocks, refs] = [
      [...this.blocks.values()].map(blockToProto),
      [...this.refs.values()].map(blockRefToProto),
    ];
    return {
      blocks: encodeMessage(UpsertBlocksRequestSchema, { blocks, knownOp }),
      refs: encodeMessage(UpsertRefsRequestSchema, { refs, knownOp }),
    };
  }
}

it.each(Array.from({ length: 40 }, (_, seed) => seed))(
  'ends in the service’s state, even if operations arrive late, twice or out of order, and its clock is set back (%i)',
  async (seed) => {
    // Rolls depend on the seed, so a failing case can be run again by the number in its name.
    const roll = dice(seed);
    const service = new Service();
    // Operations that the cache hasn't been given yet; `replies` likewise holds answers that get
    // older while they wait.
    const late: AppliedOp[] = [];
    const replies: ReturnType<Service['encoded']>[] = [];
    const anyBlockId = () => `b${roll(4)}`;
    const edit = (): [string, JsonObject] => {
      const id = anyBlockId();
      const known = service.blocks.has(id);
      // `|| 1` avoids a roll among none; with no references the lookup gives undefined, and the
      // cases below fall back to an update.
      const ref = [...service.refs.keys()][roll(service.refs.size || 1)];
      // A block that the service doesn't have can only be created, so the log holds no edits of
      // missing blocks.
      if (!known) return ['createBlock', { id, type: 'paragraph', text: `new ${roll(99)}` }];
      switch (roll(6)) {
        case 0:
          return ['deleteBlock', { id }];
        case 1:
          // The log grows with each step, so the id is new each time, and above 1000 it is never
          // 0, which `ref ?` relies on.
          return [
            'addRef',
            { id: 1000 + service.log.length, from: 'page', to: id, rel: 'nest', order_key: `${roll(9)}` },
          ];
        case 2:
          return ref
            ? ['updateRef', { ref_id: ref, order_key: `${roll(9)}` }]
            : ['updateBlock', { id, text: 'x' }];
        case 3:
          return ref ? ['removeRef', { ref_id: ref }] : ['updateBlock', { id, data: { n: roll(99) } }];
        case 4:
          return ['updateBlock', { id, data: { n: roll(99) } }];
        default:
          return ['updateBlock', { id, text: `t${roll(99)}` }];
      }
    };

    for (let step = 0; step < 60; step++) {
      // Twenty seconds are as much as twenty operations, enough for many of them to overlap in
      // time.
      if (roll(30) === 0) service.clockBack += 20;
      const [op, payload] = edit();
      const entry = service.apply(op, payload);
      const own = roll(3) === 0;
      // About a third come back as the user's own batch. Of the rest, half arrive at once and half
      // are put aside.
      if (own) ownBatch([[op, payload]], { opIds: [BigInt(entry.id)] });
      else if (roll(2)) cache.applyOp(entry);
      else late.push(entry);
      if (roll(8) === 0) replies.push(service.encoded(cache.newestOpId(WORKSPACE)));
      // Taken from anywhere in the pile, so operations arrive out of order as well as late.
      if (roll(6) === 0 && late.length) cache.applyOp(late.splice(roll(late.length), 1)[0]!);
      if (roll(8) === 0 && replies.length) {
        // Any waiting answer may come, so an old one can follow a newer one.
        const reply = replies.splice(roll(replies.length), 1)[0]!;
        cache.upsertBlocks(reply.blocks);
        cache.upsertRefs(reply.refs);
      }
      // What is caught up here stays in `late` too, and so arrives a second time later on.
      if (roll(15) === 0)
        await cache.catchUp(WORKSPACE, async (after, limit) => service.log.slice(after, after + limit));
    }
    await cache.catchUp(WORKSPACE, async (after, limit) => service.log.slice(after, after + limit));
    // The log is complete by now: each of these is a repeat and must change nothing.
    for (const entry of late) cache.applyOp(entry);

    // Leaves out times and authors, and sorts by id, as the order in which blocks were stored may
    // differ.
    const shown = (blocks: Iterable<Block>) =>
      [...blocks]
        .map(({ id, type, text, data }) => ({ id, type, text, data }))
        .sort((a, b) => (a.id < b.id ? -1 : 1));
    expect(shown(Object.values(cache.blocks))).toEqual(shown(service.blocks.values()));
    // The model keeps references but no order of children, so the right order is taken from a
    // cache that gets the whole log in sequence.
    const truth = new BlockCache();
    for (const entry of service.log) truth.applyOp(entry);
    expect(cache.nestChildren('page')).toEqual(truth.nestChildren('page'));
  },
);
