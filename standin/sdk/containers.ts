// The key containers of the SDK stand-in, with their passwords. Too many wrong passwords lock a container for a while.
import { type Key, newKey } from './keys';
import { reject } from './status';

/**
 * Plain data that can be saved. An abstract container has no key of its own, only the certificate of somebody for whom
 * data is encrypted.
 */
export interface Container {
  id: string;
  keyType: number;
  key: Key | null;
  pin: string | null;
  /** In base64. */
  certificate: string | null;
  wrongPins: number;
  lockedUntil: number;
}

const PIN_ATTEMPTS = 3;
const LOCK_SECONDS = 30;

export class Containers {
  /** Ids of the containers that have been unlocked since the SDK started. */
  private readonly unlockedIds = new Set<string>();

  constructor(private readonly list: Container[]) {}

  find(id: string, keyType?: number): Container {
    const found = this.list.find((each) => each.id === id && (!keyType || each.keyType === keyType));
    return found ?? reject('noContainer');
  }

  /** Returns the container with its key. Fails if the container's password hasn't been entered yet. */
  unlocked(id: string, keyType: number): Container & { key: Key } {
    const container = this.find(id, keyType);
    if (container.pin && !this.unlockedIds.has(id)) reject('passwordNeeded');
    return { ...container, key: container.key ?? reject('noContainer') };
  }

  /**
   * Creates an unlocked container. An abstract container can be registered again and stays unchanged. A key is never
   * replaced.
   */
  async register(id: string, keyType: number, pin: string | null, abstract: boolean): Promise<void> {
    const known = this.list.find((each) => each.id === id);
    if (known && (known.key || !abstract)) reject('containerExists');
    if (known) return;
    const key = abstract ? null : await newKey();
    this.list.push({ id, keyType, key, pin, certificate: null, wrongPins: 0, lockedUntil: 0 });
    this.unlockedIds.add(id);
  }

  givePin(id: string, pin: string): void {
    const container = this.find(id);
    if (this.lockTimeLeft(id) > 0) reject('locked');
    if (!container.pin || container.pin === pin) {
      container.wrongPins = 0;
      this.unlockedIds.add(id);
      return;
    }
    this.unlockedIds.delete(id);
    container.wrongPins += 1;
    if (container.wrongPins < PIN_ATTEMPTS) reject('wrongPassword');
    container.wrongPins = 0;
    container.lockedUntil = Date.now() + LOCK_SECONDS * 1000;
    reject('locked');
  }

  /** Seconds until the password can be entered again, or 0. */
  lockTimeLeft(id: string): number {
    return Math.max(0, Math.ceil((this.find(id).lockedUntil - Date.now()) / 1000));
  }

  close(id: string): void {
    this.unlockedIds.delete(this.find(id).id);
  }

  closeAll(): void {
    this.unlockedIds.clear();
  }

  /** Returns whether the container existed. */
  destroy(id: string): boolean {
    const at = this.list.findIndex((each) => each.id === id);
    if (at < 0) return false;
    this.list.splice(at, 1);
    this.unlockedIds.delete(id);
    return true;
  }
}
