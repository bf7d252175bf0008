// A moment at which something happens. A hidden view's timers are late or stand still, so the clocks decide.

/** In milliseconds. The phone's clock can be set back; the other one can't, but stands still while the phone sleeps. */
export const clocks = (): readonly number[] => [Date.now(), performance.now()];

export class Alarm {
  /** The moment by each of the clocks. */
  private times: readonly number[] | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly ring: () => void) {}

  get isSet(): boolean {
    return this.times !== undefined;
  }

  /** Takes the place of the earlier setting. A moment that has passed rings at once, though not within this call. */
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
    // One of the clocks counts parts of milliseconds, too.
    if (left >= 1) {
      this.wait(left);
    } else {
      this.stop();
      this.ring();
    }
  };
}
