// Calls about the user's git connections and git credentials.

import type { DescMessage, DescMethodUnary, MessageInitShape, MessageShape } from '@bufbuild/protobuf';
import { getUserCredentialService } from '@corvantile/desktop-adapter/service-registry.ts';
import { call } from '@/lib/requests/service-call.ts';

/** The operation has the method's name. */
export function callUserCredentials<Request extends DescMessage, Reply extends DescMessage>(
  method: DescMethodUnary<Request, Reply>,
  fields: MessageInitShape<Request>,
): Promise<MessageShape<Reply>> {
  return call(getUserCredentialService(), `${method.localName}Connect`, method, fields);
}
