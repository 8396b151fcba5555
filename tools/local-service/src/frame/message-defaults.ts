// Stored messages of an older version lack the fields that were added since. They get the values that a new message has.
import { createRequire } from 'node:module';
import { create, type DescMessage, type Message } from '@bufbuild/protobuf';

const load = createRequire(import.meta.url);
const schemas = new Map<string, DescMessage | undefined>();

export function withDefaults<T extends Message>(stored: T): T {
  const name = stored.$typeName;
  if (!schemas.has(name)) schemas.set(name, schemaNamed(name));
  const schema = schemas.get(name);
  return schema ? { ...create(schema), ...stored } : stored;
}

/** `proto.ticket.v1.Ticket` is `TicketSchema` of the package "ticket"; undefined for a message that no longer exists. */
function schemaNamed(name: string): DescMessage | undefined {
  const [, group, , ...path] = name.split('.');
  try {
    return load(`@corvantile/schema/${group}`)[`${path.join('_')}Schema`];
  } catch {
    return undefined;
  }
}
