// Animations. A value from 0 to 1 determines how elements look. The value changes over time or follows a drag gesture.

/** The easing curves and durations (in milliseconds) that are usual on Android. */
export const curves = {
  linear: 'linear',
  decelerate: 'cubic-bezier(0, 0, 0.2, 1)',
  accelerate: 'cubic-bezier(0.4, 0, 1, 1)',
} as const;
export const durations = { page: 220, fade: 200, sheetOpen: 250, sheetClose: 200 } as const;

/**
 * Returns an element's style for a value. Each property must change linearly with the value, because the browser
 * interpolates between the styles of the first and the last value.
 */
export type Painter = (value: number) => { opacity?: number; transform?: string };

type Part = { element: HTMLElement; painter: Painter; animation?: Animation };

/**
 * The browser runs the animations independently of scripts, so they stay smooth while a page is loading. If the
 * customer prefers reduced motion, the value changes at once.
 */
export class Motion {
  private readonly parts = new Set<Part>();
  private restingValue: number;
  private transition: { from: number; to: number; end: () => void } | undefined;

  constructor(value = 0) {
    this.restingValue = value;
  }

  get value(): number {
    if (!this.transition) return this.restingValue;
    const { from, to } = this.transition;
    const [part] = this.parts;
    const progress = part?.animation?.effect?.getComputedTiming().progress ?? 0;
    return from + (to - from) * progress;
  }

  /** Stops the running animation and applies the value to the elements. */
  set value(value: number) {
    this.transition?.end();
    this.restingValue = Math.min(1, Math.max(0, value));
    for (const part of this.parts) this.paint(part);
  }

  /** Styles the element according to the value, until the returned function is called. */
  bind(element: HTMLElement, painter: Painter): () => void {
    const part = { element, painter };
    this.parts.add(part);
    this.paint(part);
    return () => {
      this.parts.delete(part);
    };
  }

  /** Resolves when the animation ends or is interrupted by another animation or a drag gesture. */
  animateTo(to: number, duration: number, curve: string = curves.decelerate): Promise<void> {
    const from = this.value;
    this.value = from;
    const reducesMotion = matchMedia('(prefers-reduced-motion: reduce)').matches;
    if (from === to || duration <= 0 || reducesMotion || this.parts.size === 0) {
      this.value = to;
      return Promise.resolve();
    }
    return new Promise((resolve) => {
      // A hidden web view has no frames, so the animation would never finish there by itself.
      const timer = setTimeout(() => this.finish(to), duration + 50);
      const end = () => {
        clearTimeout(timer);
        this.transition = undefined;
        for (const part of this.parts) {
          part.animation?.cancel();
          delete part.animation;
        }
        resolve();
      };
      this.transition = { from, to, end };
      for (const part of this.parts) {
        part.animation = part.element.animate([part.painter(from), part.painter(to)], {
          duration,
          easing: curve,
          fill: 'both',
        });
      }
      const [first] = this.parts;
      if (first?.animation) first.animation.onfinish = () => this.finish(to);
    });
  }

  private finish(value: number): void {
    this.value = value;
  }

  private paint({ element, painter }: Part): void {
    Object.assign(element.style, painter(this.restingValue));
  }
}
