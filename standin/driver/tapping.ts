// Taps like a customer's finger: at the place where the element was seen, even if something else is there by now.
import { expect } from 'vitest';
import { type Locator, userEvent } from 'vitest/browser';

/** The real functions, even in a test with fake timers. */
const { requestAnimationFrame, setTimeout, performance } = globalThis;
const now = performance.now.bind(performance);

/** Milliseconds between seeing an element and touching it. */
const reactionTime = 100;
const timeout = 30_000;

/**
 * Scrolls to the element, waits until it is visible and no longer moves, and taps there. Fails if another element gets
 * the tap.
 */
export async function touch(target: Element | Locator, times = 1): Promise<void> {
  const element = target instanceof Element ? target : await touchable(target);
  const place = await placeInView(element);
  const name = nameOf(element);
  await new Promise((resolve) => setTimeout(resolve, reactionTime));
  let hit = 'nothing';
  const recordHit = ({ target }: MouseEvent) => {
    // Check this now, because the tap can remove the element.
    hit = isPartOf(element, target as Element) ? '' : nameOf(target as Element);
  };
  window.addEventListener('click', recordHit, { capture: true, once: true });
  await userEvent.click(document.documentElement, { position: place, force: true, clickCount: times });
  window.removeEventListener('click', recordHit, true);
  if (hit) throw new Error(`The tap on ${name} hit ${hit} instead`);
}

let lastId = 0;

/** Returns the only matching element that can be touched. Covered pages and closing pages can contain others. */
export async function touchable(locator: Locator, selector = '*'): Promise<Element> {
  const elements = () =>
    locator.elements().filter((element) => element.matches(selector) && !element.closest('[inert]'));
  await expect.poll(elements, { message: `Elements that can be tapped for ${locator.selector}` }).toHaveLength(1);
  const element = elements()[0] as Element;
  // The browser's driver finds the element by this id, even if others have been added or removed meanwhile.
  element.setAttribute('data-testid', `touched ${++lastId}`);
  return element;
}

async function placeInView(element: Element): Promise<{ x: number; y: number }> {
  const end = now() + timeout;
  let topElement: Element | null = null;
  for (let last = '', covered = 0; now() < end; ) {
    await new Promise(requestAnimationFrame);
    const { x, y, width, height } = element.getBoundingClientRect();
    const seen = `${x} ${y} ${width} ${height}`;
    const isStill = seen === last;
    last = seen;
    if (!isStill || document.getAnimations().some(isMove)) continue;
    const place = { x: x + width / 2, y: y + height / 2 };
    topElement = document.elementFromPoint(place.x, place.y);
    if (isPartOf(element, topElement)) return place;
    // Scroll only as far as necessary at first. If the element is still covered after many attempts, it is below
    // something that doesn't scroll, such as a header. Then scroll the element to the middle.
    element.scrollIntoView({ block: covered++ < 60 ? 'nearest' : 'center', inline: 'nearest', behavior: 'instant' });
  }
  throw new Error(
    `Can't tap ${nameOf(element)}, which keeps moving or is covered by ${topElement ? nameOf(topElement) : 'nothing'}`,
  );
}

/** Whether the animation moves elements. A spinner's animation never ends, and a fading message moves nothing. */
const isMove = ({ effect, playState }: Animation) =>
  playState === 'running' &&
  Number.isFinite(effect?.getComputedTiming().endTime) &&
  !(effect as KeyframeEffect).target?.matches('[role="status"]');

/** A tap on a label counts as a tap on its input. */
const isPartOf = (element: Element, hit: Element | null) =>
  hit !== null && (element.contains(hit) || hit.closest('label')?.control === element);

const nameOf = ({ textContent, outerHTML }: Element) => `"${textContent?.trim() || outerHTML.slice(0, 200)}"`;
