// Taps like a customer's finger: at the place where the thing was seen, whatever stands there by then.
import { expect } from 'vitest';
import { type Locator, userEvent } from 'vitest/browser';

/** The real ones, also for a test that has a clock of its own. */
const { requestAnimationFrame, setTimeout, performance } = globalThis;
const now = performance.now.bind(performance);

/** In milliseconds: how long a finger takes to come down on what the customer has seen. */
const reaction = 100;
const patience = 30_000;

/** Scrolls to the element, waits until it stands still in view, and taps there. Fails when something else gets the tap. */
export async function touch(target: Element | Locator, times = 1): Promise<void> {
  const element = target instanceof Element ? target : await touchable(target);
  const place = await placeInView(element);
  const name = nameOf(element);
  await new Promise((resolve) => setTimeout(resolve, reaction));
  let met = 'nothing';
  const note = ({ target }: MouseEvent) => {
    // Asked now: what was tapped can be gone after it.
    met = isPartOf(element, target as Element) ? '' : nameOf(target as Element);
  };
  window.addEventListener('click', note, { capture: true, once: true });
  await userEvent.click(document.documentElement, { position: place, force: true, clickCount: times });
  window.removeEventListener('click', note, true);
  if (met) throw new Error(`The tap on ${name} met ${met}`);
}

let found = 0;

/** Of several elements the one that can be touched: pages that are covered or on their way out still have theirs. */
export async function touchable(locator: Locator, kind = '*'): Promise<Element> {
  const elements = () => locator.elements().filter((element) => element.matches(kind) && !element.closest('[inert]'));
  await expect.poll(elements, { message: `What can be touched as ${locator.selector}` }).toHaveLength(1);
  const element = elements()[0] as Element;
  // By this the browser's driver finds it again, also when others have come or gone since.
  element.setAttribute('data-testid', `touched ${++found}`);
  return element;
}

async function placeInView(element: Element): Promise<{ x: number; y: number }> {
  const end = now() + patience;
  let over: Element | null = null;
  for (let last = '', covered = 0; now() < end; ) {
    await new Promise(requestAnimationFrame);
    const { x, y, width, height } = element.getBoundingClientRect();
    const seen = `${x} ${y} ${width} ${height}`;
    const isStill = seen === last;
    last = seen;
    if (!isStill || document.getAnimations().some(isMove)) continue;
    const place = { x: x + width / 2, y: y + height / 2 };
    over = document.elementFromPoint(place.x, place.y);
    if (isPartOf(element, over)) return place;
    // What stays covered lies below something that doesn't scroll.
    element.scrollIntoView({ block: covered++ < 60 ? 'nearest' : 'center', inline: 'nearest', behavior: 'instant' });
  }
  throw new Error(`${nameOf(element)} never stands still in view. Over it lies ${over ? nameOf(over) : 'nothing'}`);
}

/** Spinners go on for ever, and a message that fades moves nothing. */
const isMove = ({ effect, playState }: Animation) =>
  playState === 'running' &&
  Number.isFinite(effect?.getComputedTiming().endTime) &&
  !(effect as KeyframeEffect).target?.matches('[role="status"]');

/** A press on a label is one on its field. */
const isPartOf = (element: Element, met: Element | null) =>
  met !== null && (element.contains(met) || met.closest('label')?.control === element);

const nameOf = ({ textContent, outerHTML }: Element) => `"${textContent?.trim() || outerHTML.slice(0, 200)}"`;
