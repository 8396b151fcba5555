type Listener = () => void;

/** Listeners for changes of single records, by the key of the record. */
export class KeyedListeners {
  readonly #byKey = new Map<string, Set<Listener>>();

  /** Returns a function that ends the subscription. */
  subscribe(key: string, listener: Listener): () => void {
    const ofKey = this.#byKey.get(key) ?? new Set();
    this.#byKey.set(key, ofKey.add(listener));
    return () => {
      ofKey.delete(listener);
      if (ofKey.size === 0 && this.#byKey.get(key) === ofKey) this.#byKey.delete(key);
    };
  }

  /** The keys that have listeners. */
  keys(): string[] {
    return [...this.#byKey.keys()];
  }

  /** A copy, since listeners may subscribe and unsubscribe while they are called. */
  of(key: string): Listener[] {
    return [...(this.#byKey.get(key) ?? [])];
  }

  all(): Listener[] {
    return [...this.#byKey.values()].flatMap((ofKey) => [...ofKey]);
  }
}
