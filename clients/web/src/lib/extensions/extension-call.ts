// Calls to the services for skills, MCP servers, the market and the registries, which share one service object.
import type { DescMessage, DescMethodUnary, MessageInitShape, MessageShape } from '@bufbuild/protobuf';
import { getExtensionService } from '@corvantile/desktop-adapter/service-registry.ts';
import { call } from '@/lib/requests/service-call.ts';

/** "org" is installed for the whole organisation, "user" for the signed-in user alone. */
export type ExtensionScope = 'org' | 'user';

/** The operation has the method's name unless `verb` is given. */
export function callExtension<Request extends DescMessage, Reply extends DescMessage>(
  method: DescMethodUnary<Request, Reply>,
  fields: MessageInitShape<Request>,
  verb: string = method.localName,
): Promise<MessageShape<Reply>> {
  return call(getExtensionService(), `${verb}Connect`, method, fields);
}
