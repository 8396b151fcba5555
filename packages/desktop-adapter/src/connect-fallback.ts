// Serves the operations that a service object doesn't implement: an operation whose name ends in "Connect" or
// "_connect" becomes a call of the service method that the name says, through the host.
import { invokeForBytes } from './invoke.ts';

/** Encoded request in, encoded reply out. The id of the draft that is sent, if any, goes with the request. */
export type ConnectOperation = (request: Uint8Array, ...draftId: [string?]) => Promise<Uint8Array>;

/** Operations that are supplied when asked for. */
export interface ConnectOperations {
  readonly [operation: `${string}Connect`]: ConnectOperation;
  readonly [operation: `${string}_connect`]: ConnectOperation;
}

/** By verb, as it stands in the operation's name in camelCase. */
export type ByVerb = Readonly<Record<string, string>>;

/** "listPods" for "listPodsConnect" and "list_pods_connect"; nothing for other names. */
export function connectVerb(operation: string): string | undefined {
  if (operation.endsWith('Connect')) return operation.slice(0, -'Connect'.length);
  if (operation.endsWith('_connect')) {
    return operation
      .slice(0, -'_connect'.length)
      .replace(/_([a-z0-9])/g, (_match, first: string) => first.toUpperCase());
  }
  return undefined;
}

export function capitalized(verb: string): string {
  return verb.charAt(0).toUpperCase() + verb.slice(1);
}

/** The service method that an operation's name stands for. Throws when no method can have that name. */
function connectMethod(operation: string, verb: string, methodNames: ByVerb): string {
  const method = Object.hasOwn(methodNames, verb) ? methodNames[verb]! : capitalized(verb);
  if (!/^[A-Z][A-Za-z0-9]*$/.test(method)) {
    throw new Error(`connect-fallback: cannot derive a proto method from "${operation}"`);
  }
  return method;
}

/**
 * The object, with every Connect operation that it lacks. What it has is never replaced, and any other name that it
 * lacks gives nothing, so the result can be awaited and inspected like the object itself. Its operations run with the
 * result as `this`, so the object must not have private fields.
 */
export function withConnectFallback<Service extends object>(
  service: Service,
  servicePath: string,
  servicePaths: ByVerb = {},
  methodNames: ByVerb = {},
): Service & ConnectOperations {
  return new Proxy(service, {
    get(target, name) {
      const own: unknown = Reflect.get(target, name);
      if (own !== undefined && own !== null) return own;
      if (typeof name !== 'string') return undefined;
      const verb = connectVerb(name);
      if (verb === undefined) return undefined;
      const method = connectMethod(name, verb, methodNames);
      const path = Object.hasOwn(servicePaths, verb) ? servicePaths[verb]! : servicePath;
      const call: ConnectOperation = (request, ...draftId) =>
        invokeForBytes('connectCall', path, method, request, ...draftId);
      return call;
    },
  }) as Service & ConnectOperations;
}
