// What is known for a while under names: the configuration, the user's and the customer's data.

export class CacheMap<K, V> extends Map<K, V> {
  /** Gives what was removed. */
  remove(key: K): V | undefined {
    const value = this.get(key);
    this.delete(key);
    return value;
  }
}
