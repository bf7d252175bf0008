// Makes the password of the TLS key. Only the crypto SDK and the phone's secure storage know it.

const classes = [
  'ABCDEFGHIJKLMNOPQRSTUVWXYZ',
  'abcdefghijklmnopqrstuvwxyz',
  '0123456789',
  '!"#%&()*+,-./:;<=>?@[]^_{|}~$№',
];
const [shortest, longest] = [6, 12];

/** Returns a password of six to twelve characters, with at least one character from each of the `classes`. */
export function randomPin(): string {
  const length = shortest + randomBelow(longest - shortest + 1);
  const characters = Array.from({ length }, (_, place) => pick(classes[place] ?? classes.join('')));
  for (let last = length - 1; last > 0; last--) {
    const other = randomBelow(last + 1);
    [characters[last], characters[other]] = [characters[other] ?? '', characters[last] ?? ''];
  }
  return characters.join('');
}

const pick = (characters: string) => characters.charAt(randomBelow(characters.length));

/** Returns a random integer from 0 to `limit` - 1. All values are equally likely. */
function randomBelow(limit: number): number {
  const largestMultiple = 2 ** 32 - (2 ** 32 % limit);
  for (;;) {
    const [number = largestMultiple] = crypto.getRandomValues(new Uint32Array(1));
    if (number < largestMultiple) return number % limit;
  }
}
