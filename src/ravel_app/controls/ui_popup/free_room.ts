// What is free of the screen above and beneath an element: the system's bars and the keyboard take their part.

const inset = (name: string) => Number.parseFloat(document.documentElement.style.getPropertyValue(name)) || 0;

export function freeRoom(element: HTMLElement): { above: number; beneath: number; keyboard: number } {
  const { top, bottom } = element.getBoundingClientRect();
  const keyboard = inset('--keyboard');
  return {
    above: top - inset('--safe-top'),
    beneath: innerHeight - bottom - Math.max(inset('--safe-bottom'), keyboard),
    keyboard,
  };
}
