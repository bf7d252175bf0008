// Calls a function at a given time. Timers of a hidden web view fire late or not at all, so the alarm also checks the
// time when the web view becomes visible again.

/**
 * The current time in milliseconds by two clocks. The phone's clock can be set back. The other clock can't, but it can
 * stop while the phone sleeps. So an alarm fires as soon as one of the clocks has reached its time.
 */
export const clocks = (): readonly number[] => [Date.now(), performance.now()];

export class Alarm {
  /** When to fire: one time for each of the `clocks`, in the same order. Undefined while the alarm isn't set. */
  private times: readonly number[] | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly callback: () => void) {}

  get isSet(): boolean {
    return this.times !== undefined;
  }

  /**
   * Sets the time to fire at, as a timestamp like that of `Date.now()`. It replaces the earlier time. If it is in the
   * past, the alarm fires immediately, but asynchronously.
   */
  setFor(time: number): void {
    this.stop();
    const wait = time - Date.now();
    this.times = clocks().map((now) => now + wait);
    document.addEventListener('visibilitychange', this.check);
    this.wait(wait);
  }

  stop(): void {
    this.times = undefined;
    clearTimeout(this.timer);
    document.removeEventListener('visibilitychange', this.check);
  }

  private wait(time: number): void {
    this.timer = setTimeout(this.check, Math.max(0, time));
  }

  private readonly check = () => {
    const { times } = this;
    if (!times) return;
    clearTimeout(this.timer);
    const left = Math.min(...clocks().map((now, clock) => Number(times[clock]) - now));
    // `performance.now()` has fractions of a millisecond, which a timer can't wait for.
    if (left >= 1) {
      this.wait(left);
    } else {
      this.stop();
      this.callback();
    }
  };
}
