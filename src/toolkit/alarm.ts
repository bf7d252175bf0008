// Calls a function at a given time. Timers of a hidden view fire late or not at all, so two clocks decide whether the
// time has come: the alarm fires as soon as one of them has reached it.

/**
 * The current time in milliseconds by two clocks. The phone's clock can be set back. The other one can't, but it can
 * stop while the phone sleeps.
 */
export const clocks = (): readonly number[] => [Date.now(), performance.now()];

export class Alarm {
  /** The time to fire at, by each of the `clocks`. Undefined while the alarm isn't set. */
  private times: readonly number[] | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly ring: () => void) {}

  get isSet(): boolean {
    return this.times !== undefined;
  }

  /** Replaces the earlier setting. A time in the past fires immediately, but asynchronously. */
  setFor(time: number): void {
    this.stop();
    const wait = time - Date.now();
    this.times = clocks().map((now) => now + wait);
    document.addEventListener('visibilitychange', this.look);
    this.wait(wait);
  }

  stop(): void {
    this.times = undefined;
    clearTimeout(this.timer);
    document.removeEventListener('visibilitychange', this.look);
  }

  private wait(time: number): void {
    this.timer = setTimeout(this.look, Math.max(0, time));
  }

  private readonly look = () => {
    const { times } = this;
    if (!times) return;
    clearTimeout(this.timer);
    const left = Math.min(...clocks().map((now, clock) => Number(times[clock]) - now));
    // `performance.now()` has fractions of a millisecond, which a timer can't wait for.
    if (left >= 1) {
      this.wait(left);
    } else {
      this.stop();
      this.ring();
    }
  };
}
