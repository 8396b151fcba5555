// Fetches the board with all pages that the screen has loaded. The reply for the board has only the first page of each column.

import { askedWith } from '@corvantile/desktop-adapter/invoke.ts';
import { type BoardColumn, BoardSchema, ListTicketsResponseSchema } from '@corvantile/schema/ticket';
import { decodeMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { getBoardRaw, listTicketsRaw } from './ticket-client.ts';

/** The largest page that the service returns. */
const LARGEST_PAGE = 500;

/**
 * Resolves with an encoded `Board`. `loadedOf` returns how many tickets of a column the screen has loaded. It is called again
 * after each page, since the user may load further pages meanwhile.
 */
export async function readLoadedBoard(
  orgSlug: string,
  repositoryId: number | undefined,
  loadedOf: (status: string) => number,
): Promise<Uint8Array> {
  const reply = await getBoardRaw(orgSlug, { repository_id: repositoryId });
  const board = decodeMessage(BoardSchema, reply);
  const missingOf = ({ status, tickets, totalCount }: BoardColumn) =>
    Math.min(loadedOf(status), Number(totalCount)) - tickets.length;
  const readNextPage = async (column: BoardColumn) => {
    const { status, tickets } = column;
    const limit = Math.min(missingOf(column), LARGEST_PAGE);
    const page = await listTicketsRaw(orgSlug, { status, offset: tickets.length, limit, repositoryId });
    const { items, total } = decodeMessage(ListTicketsResponseSchema, page);
    tickets.push(...items);
    column.totalCount = items.length > 0 ? total : BigInt(tickets.length);
  };

  let short = board.columns.filter((column) => missingOf(column) > 0);
  if (short.length === 0) return reply;
  while (short.length > 0) {
    await Promise.all(short.map(readNextPage));
    short = board.columns.filter((column) => missingOf(column) > 0);
  }
  return askedWith(reply, encodeMessage(BoardSchema, board));
}
