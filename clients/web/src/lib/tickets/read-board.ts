// Reads the board as far as it is loaded: each column's first page comes with the board, the later ones after it.

import { askedWith } from '@corvantile/desktop-adapter/invoke.ts';
import { type BoardColumn, BoardSchema, ListTicketsResponseSchema } from '@corvantile/schema/ticket';
import { decodeMessage, encodeMessage } from '@corvantile/state/messages/encoded.ts';
import { getBoardRaw, listTicketsRaw } from './ticket-client.ts';

/** The service gives no more at once. */
const LARGEST_PAGE = 500;

/**
 * Gives an encoded `Board`. `loadedOf` tells how many tickets of a column the screen holds; it is asked anew until the
 * end, since a further page may arrive meanwhile.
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
  const readOn = async (column: BoardColumn) => {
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
    await Promise.all(short.map(readOn));
    short = board.columns.filter((column) => missingOf(column) > 0);
  }
  return askedWith(reply, encodeMessage(BoardSchema, board));
}
