// A map for cached data: the configuration, the user's data and the customer's data.

export class CacheMap<K, V> extends Map<K, V> {
  /** Returns the removed value. */
  remove(key: K): V | undefined {
    const value = this.get(key);
    this.delete(key);
    return value;
  }
}
