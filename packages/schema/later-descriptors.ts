// What the generated messages are described by. The library reads every description as soon as its module loads, and a
// window loads dozens before it shows anything; here each is read when one of its messages is first made or read.

import * as library from '@bufbuild/protobuf/codegenv2';

export type * from '@bufbuild/protobuf/codegenv2';

const makers = new WeakMap<object, () => object>();

/** Stands behind every description that nobody has asked for anything yet, and fills it in at the first question. */
const filler = new Proxy(Object.prototype, {
  get: (target, key, description) => Reflect.get(fill(description) ? description : target, key, description),
});

function fill(description: object): boolean {
  const make = makers.get(description);
  if (!make) return false;
  makers.delete(description);
  const made = Object.getOwnPropertyDescriptors(make());
  // From now on it is as the library's own, and as fast to read.
  Object.setPrototypeOf(description, Object.prototype);
  Object.defineProperties(description, made);
  return true;
}

/** The library's function, called when somebody first reads what comes of it. */
function later<Args extends unknown[]>(make: (...args: Args) => object) {
  return (...args: Args): object => {
    const description = Object.create(filler) as object;
    makers.set(description, () => make(...args));
    return description;
  };
}

export const fileDesc = later(library.fileDesc);
export const messageDesc = later(library.messageDesc);
export const serviceDesc = later(library.serviceDesc);
