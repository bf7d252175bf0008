// Texts with markup, from the tables or the server, drawn as elements of our own making.
import { type ComponentChildren, type CSSProperties, h } from 'preact';
import type { TextArgs } from '~/ravel_app/localization/l10n';
import { interpolateString } from '~/ravel_app/localization/translation_table';
import css from './html_text.module.css';

/** Of all other elements only the content is drawn. */
const allowed = new Set(
  'p br hr b strong i em u s small sub sup span div h1 h2 h3 h4 h5 h6 ul ol li table thead tbody tr th td'.split(' '),
);
const unreadable = new Set(['script', 'style', 'iframe', 'textarea', 'select']);

type Props = {
  text: string;
  /** Values for the names in braces. They are shown letter for letter: give them here, not to `l10n`. */
  args?: TextArgs;
  /**
   * Opens a link: "https:" and "http:" addresses and places without a host. Every other one counts as a link without
   * address. Without the handler links are plain text.
   */
  onLink?(address: string | undefined): void;
  linkStyle?: CSSProperties;
  class?: string;
};

/** Paragraphs of the class "big" are headlines. */
export function HtmlText({ text, args = {}, onLink, linkStyle, class: className = '' }: Props) {
  const draw = (node: Node): ComponentChildren => {
    if (node instanceof Text) return interpolateString(node.data, args);
    if (!(node instanceof Element) || unreadable.has(node.localName)) return null;
    const content = [...node.childNodes].map(draw);
    if (node instanceof HTMLAnchorElement && onLink) {
      const address = addressOf(node);
      return link(address, address && namesOther(node) ? address : content, onLink, linkStyle);
    }
    if (!allowed.has(node.localName)) return content;
    return h(node.localName, { class: node.classList.contains('big') ? css.big : undefined }, content);
  };
  const { body } = new DOMParser().parseFromString(text, 'text/html');
  return <div class={`${css.html} ${className}`}>{[...body.childNodes].map(draw)}</div>;
}

function link(
  address: string | undefined,
  content: ComponentChildren,
  open: NonNullable<Props['onLink']>,
  style: CSSProperties | undefined,
) {
  const onClick = (event: Event) => {
    event.preventDefault();
    open(address);
  };
  return (
    <a href={address ?? '#'} style={style} onClick={onClick}>
      {content}
    </a>
  );
}

/** Whether the link's text names another server than the link leads to. The customer then reads the address. */
function namesOther({ textContent, hostname, ownerDocument }: HTMLAnchorElement): boolean {
  const other = ownerDocument.createElement('a');
  // Invisible signs would tear a name apart for the search alone.
  const words = textContent.replace(/\p{Cf}/gu, '').split(/\s+/);
  return words.some((word) => {
    const [named] = /https?:\/\/.+/i.exec(word) ?? [];
    if (!named && !/[^.]{2}\.\p{L}{2}/u.test(word)) return false;
    other.href = named ?? `https://${word}`;
    return other.hostname !== hostname;
  });
}

/** One that begins with a user's name, as in "https://bank.example@other.example", only looks like another server's. */
function addressOf(anchor: HTMLAnchorElement): string | undefined {
  const address = anchor.getAttribute('href')?.trim();
  return address && ['https:', 'http:'].includes(anchor.protocol) && !anchor.username ? address : undefined;
}
