// Account numbers of which only the end is shown.

/** "***4321", with `longMask` "***** *** * *******4321". Of a text of four characters or less nothing is shown. */
export function shortenText(text: string, { longMask = false } = {}): string {
  return (longMask ? '***** *** * *******' : '***') + (text.length > 4 ? text.slice(-4) : '');
}
