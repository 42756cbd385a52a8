/** Keeps the newest `capacity` items in their order. */
export class RingBuffer<T> {
  private slots: T[] = [];
  /**
   * The index of the oldest item. Stays 0 until all slots are used.
   */
  private oldest = 0;

  constructor(private readonly capacity: number) {}

  insert(item: T): void {
    if (this.slots.length < this.capacity) {
      this.slots.push(item);
    } else {
      // Overwrites the oldest item. With capacity 3, inserting 1 to 4 leaves the slots 4, 2, 3 and
      // `oldest` 1, which `toArray` returns as 2, 3, 4.
      this.slots[this.oldest] = item;
      this.oldest = (this.oldest + 1) % this.capacity;
    }
  }

  has(item: T): boolean {
    return this.slots.includes(item);
  }

  toArray(): T[] {
    return [...this.slots.slice(this.oldest), ...this.slots.slice(0, this.oldest)];
  }

  getLength(): number {
    return this.slots.length;
  }

  getCapacity(): number {
    return this.capacity;
  }

  isEmpty(): boolean {
    return this.slots.length === 0;
  }

  clear(): void {
    this.slots = [];
    this.oldest = 0;
  }
}
