// The descriptors of the generated messages. The library builds every descriptor as soon as its module loads, and a
// window loads dozens of them before it shows anything; here each is built when one of its messages is first created or
// read.

import * as library from '@bufbuild/protobuf/codegenv2';

export type * from '@bufbuild/protobuf/codegenv2';

const makers = new WeakMap<object, () => object>();

/**
 * The prototype of every description that has not been read yet: the first access to a property fills the description
 * in.
 */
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

/** The library's function, called when its result is first read. */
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
