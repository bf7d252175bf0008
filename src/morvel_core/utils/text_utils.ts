// Small changes to texts.

/** Brings a Russian number to "+7" and ten digits, however it is typed; others keep their digits and "+". */
export function normalizePhone(text: string): string {
  const typed = text.trim();
  if (!typed) return text;
  const digits = typed.replace(/\D/g, '');
  if (typed.startsWith('+')) return digits.length === 9 ? digits : `+${digits}`;
  if (digits.length === 10) return `+7${digits}`;
  const number = digits.replace(/^00?/, '+');
  return number.length === 11 ? `+7${number.slice(1)}` : number;
}

/** Makes one web address in an HTML text a link, preferably an https one. A text that brings links stays as it is. */
export function toLink(html: string): string {
  const address = /https:\/\/[^\s<>"]+/.exec(html) ?? /http:\/\/[^\s<>"]+/.exec(html);
  if (!address || /<a\s/i.test(html)) return html;
  const [link] = address;
  return html.replace(link, () => `<a href="${link}">${link}</a>`);
}

/** "AABBCC" becomes "AA:BB:CC". */
export function addSymbolEveryTwoChars(text: string): string {
  return text.replace(/..(?=.)/g, '$&:');
}
