// A moment at which something happens. A hidden view's timers are late or stand still, so the clock decides.

export class Alarm {
  private time: number | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly ring: () => void) {}

  get isSet(): boolean {
    return this.time !== undefined;
  }

  /** Takes the place of the earlier setting. A moment that has passed rings at once, though not within this call. */
  setFor(time: number): void {
    this.stop();
    this.time = time;
    document.addEventListener('visibilitychange', this.look);
    this.wait(time);
  }

  stop(): void {
    this.time = undefined;
    clearTimeout(this.timer);
    document.removeEventListener('visibilitychange', this.look);
  }

  private wait(time: number): void {
    this.timer = setTimeout(this.look, Math.max(0, time - Date.now()));
  }

  private readonly look = () => {
    if (this.time === undefined) return;
    clearTimeout(this.timer);
    if (Date.now() < this.time) {
      this.wait(this.time);
    } else {
      this.stop();
      this.ring();
    }
  };
}
