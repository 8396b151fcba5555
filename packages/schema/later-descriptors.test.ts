/*
 * Checks that descriptions filled in at their first read match the library's own, and that
 * messages still pass through binary and JSON form.
 */
import { create, fromBinary, toBinary, toJson } from '@bufbuild/protobuf';
import { file_google_protobuf_descriptor } from '@bufbuild/protobuf/wkt';
import { file_ticket_v1_ticket, TicketSchema, TicketService } from '@corvantile/schema/ticket';
import { describe, expect, it } from 'vitest';

describe('a description that is read later', () => {
  it('is the same as one that the library has read, whatever is asked first', () => {
    expect(String(TicketSchema)).toBe('message proto.ticket.v1.Ticket');
    expect(TicketService.typeName).toBe('proto.ticket.v1.TicketService');
    expect(file_ticket_v1_ticket.kind).toBe('file');
    // An unread description has no keys of its own, and listing keys fills nothing in, so the read
    // of `kind` comes first.
    expect(Object.keys(file_ticket_v1_ticket)).toEqual(Object.keys(file_google_protobuf_descriptor));
    expect(TicketSchema.fields).toBe(
      file_ticket_v1_ticket.messages.find(({ name }) => name === 'Ticket')?.fields,
    );
  });

  it('carries messages there and back', () => {
    const ticket = create(TicketSchema, { id: 7n, title: 'Übersicht' });
    const read = fromBinary(TicketSchema, toBinary(TicketSchema, ticket));
    // Protobuf's JSON form writes 64-bit integers as strings, so 7n becomes '7'.
    expect(toJson(TicketSchema, read)).toEqual({ id: '7', title: 'Übersicht' });
  });
});
