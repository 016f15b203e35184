/**
 * What a document may bring into the page: its structure, links that lead out of it, and the pictures that it holds.
 * Nothing of the converted markup is kept: what is allowed is built anew, so that what is overlooked is left out.
 */
const KEPT = new Set(
  'p h1 h2 h3 h4 h5 h6 ul ol li strong em b i u s sub sup br hr table thead tbody tr td th colgroup col blockquote pre code span a img'.split(
    ' ',
  ),
);
/** Elsewhere a tag may go and its text stay; here the text is none. */
const DROPPED = new Set('script style iframe object embed form svg math'.split(' '));

const LINK_PROTOCOLS = ['https:', 'http:', 'mailto:'];
const IMAGE_SOURCE = /^(?:data:image\/(?:png|jpeg|gif|webp|bmp);base64,[A-Za-z\d+/=]+|picture:\d+)$/;
const SPAN = /^\d{1,4}$/;

export function sanitizeHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(`<!doctype html>${html}`, 'text/html');
  const clean = document.implementation.createHTMLDocument().body;
  copyChildren(body, clean);
  return clean.innerHTML;
}

function copyChildren(from: Element, to: Element) {
  const { ownerDocument } = to;
  for (const child of from.childNodes) {
    if (child instanceof Text) to.append(ownerDocument.createTextNode(child.data));
    if (!(child instanceof Element)) continue;
    const name = child.localName;
    if (DROPPED.has(name)) continue;
    if (!KEPT.has(name)) {
      copyChildren(child, to);
      continue;
    }
    const copy = ownerDocument.createElement(name);
    for (const { name: attribute, value } of child.attributes) {
      const kept = keepAttribute(name, attribute, value);
      if (kept !== undefined) copy.setAttribute(attribute, kept);
    }
    // Its tooltip is where it leads, and not what its writer says.
    const address = copy.getAttribute('href');
    if (address) copy.setAttribute('title', address);
    if (name === 'img' && !copy.hasAttribute('src')) continue;
    copyChildren(child, copy);
    to.append(copy);
  }
}

function keepAttribute(element: string, attribute: string, value: string): string | undefined {
  switch (attribute) {
    case 'alt':
    case 'title':
      return value;
    case 'href':
      return element === 'a' ? safeLink(value) : undefined;
    case 'src':
      return element === 'img' && IMAGE_SOURCE.test(value) ? value : undefined;
    case 'colspan':
    case 'rowspan':
      return (element === 'td' || element === 'th') && SPAN.test(value) ? value : undefined;
    default:
      return undefined;
  }
}

function safeLink(value: string): string | undefined {
  const address = URL.parse(value);
  return address && LINK_PROTOCOLS.includes(address.protocol) ? address.href : undefined;
}
