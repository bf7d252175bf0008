// A number from 0 to 1 that moves elements: by itself over time, or under a finger.

/** The platform's usual curves and times, here and nowhere else. */
export const curves = {
  linear: 'linear',
  decelerate: 'cubic-bezier(0, 0, 0.2, 1)',
  accelerate: 'cubic-bezier(0.4, 0, 1, 1)',
} as const;
export const durations = { page: 220, fade: 200, sheetOpen: 250, sheetClose: 200 } as const;

/** How an element looks at a value; each property must change evenly with it, since the browser fills in between. */
export type Painter = (value: number) => { opacity?: number; transform?: string };

type Part = { element: HTMLElement; painter: Painter; animation?: Animation };

/**
 * The browser runs the movement apart from scripts, so it stays smooth while a page is loading. Where the customer
 * asked for less motion, everything arrives at once.
 */
export class Motion {
  private readonly parts = new Set<Part>();
  private rest: number;
  private moving: { from: number; to: number; end: () => void } | undefined;

  constructor(value = 0) {
    this.rest = value;
  }

  get value(): number {
    if (!this.moving) return this.rest;
    const { from, to } = this.moving;
    const [part] = this.parts;
    const progress = part?.animation?.effect?.getComputedTiming().progress ?? 0;
    return from + (to - from) * progress;
  }

  /** Stops a movement where it is and puts the elements at the value. */
  set value(value: number) {
    this.moving?.end();
    this.rest = Math.min(1, Math.max(0, value));
    for (const part of this.parts) this.paint(part);
  }

  /** The element follows the value until the returned function is called. */
  bind(element: HTMLElement, painter: Painter): () => void {
    const part = { element, painter };
    this.parts.add(part);
    this.paint(part);
    return () => {
      this.parts.delete(part);
    };
  }

  /** Settles at the end, also when another movement, a finger or a hidden view takes over before. */
  animateTo(to: number, duration: number, curve: string = curves.decelerate): Promise<void> {
    const from = this.value;
    this.value = from;
    const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
    if (from === to || duration <= 0 || still || this.parts.size === 0) {
      this.value = to;
      return Promise.resolve();
    }
    return new Promise((resolve) => {
      // A hidden view shows no frames, and its animations never end by themselves.
      const timer = setTimeout(() => this.finish(to), duration + 50);
      const end = () => {
        clearTimeout(timer);
        this.moving = undefined;
        for (const part of this.parts) {
          part.animation?.cancel();
          delete part.animation;
        }
        resolve();
      };
      this.moving = { from, to, end };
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
    Object.assign(element.style, painter(this.rest));
  }
}
