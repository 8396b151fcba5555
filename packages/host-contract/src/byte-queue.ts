// Bytes on their way: taken in as they come, handed on in order and in pieces of another size.

export class ByteQueue {
  #chunks: Uint8Array[] = [];
  #length = 0;

  get length(): number {
    return this.#length;
  }

  add(chunk: Uint8Array): void {
    if (chunk.length === 0) return;
    this.#chunks.push(chunk);
    this.#length += chunk.length;
  }

  /** The next bytes, at most so many. Small chunks come together; a large one comes alone, which saves a copy. */
  take(most: number): Uint8Array {
    const size = Math.min(most, this.#length);
    if ((this.#chunks[0]?.length ?? 0) >= Math.min(size, most / 2)) return this.#takeFromFirst(size);
    const taken = new Uint8Array(size);
    for (let filled = 0; filled < size; ) {
      const part = this.#takeFromFirst(size - filled);
      taken.set(part, filled);
      filled += part.length;
    }
    return taken;
  }

  clear(): void {
    this.#chunks = [];
    this.#length = 0;
  }

  #takeFromFirst(most: number): Uint8Array {
    const first = this.#chunks[0] ?? new Uint8Array();
    if (first.length <= most) this.#chunks.shift();
    else this.#chunks[0] = first.subarray(most);
    const taken = first.subarray(0, most);
    this.#length -= taken.length;
    return taken;
  }
}
