// Makes the password of the TLS key. Only the crypto SDK and the phone's secure storage know it.

const classes = [
  'ABCDEFGHIJKLMNOPQRSTUVWXYZ',
  'abcdefghijklmnopqrstuvwxyz',
  '0123456789',
  '!"#%&()*+,-./:;<=>?@[]^_{|}~$№',
];
const [shortest, longest] = [6, 12];

/** Returns six to twelve characters, with at least one of each class. */
export function randomPin(): string {
  const length = shortest + randomBelow(longest - shortest + 1);
  const signs = Array.from({ length }, (_, place) => pick(classes[place] ?? classes.join('')));
  for (let last = length - 1; last > 0; last--) {
    const other = randomBelow(last + 1);
    [signs[last], signs[other]] = [signs[other] ?? '', signs[last] ?? ''];
  }
  return signs.join('');
}

const pick = (signs: string) => signs.charAt(randomBelow(signs.length));

/** Returns a random number below the limit. All of them are equally likely. */
function randomBelow(limit: number): number {
  const whole = 2 ** 32 - (2 ** 32 % limit);
  for (;;) {
    const [number = whole] = crypto.getRandomValues(new Uint32Array(1));
    if (number < whole) return number % limit;
  }
}
