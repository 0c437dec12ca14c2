// Elements of a stored text with their places in it, so that an edit can rewrite one and leave the rest as it is.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { BROKEN, EMPTY, END, START, XmlTokens } from '#core/xml/tokens.ts';

/** Prefix (the empty text for the default namespace) to namespace. */
export type Namespaces = Readonly<Record<string, string>>;

/** One element of a text. Offsets count from the start of the text that was read; ends are exclusive. */
export class NativeElement {
  /** The name as written, such as `p:sp`. */
  readonly name: string;
  /** The namespace of the element; "" when its prefix is bound to none. */
  readonly namespace: string;
  /** Every prefix that is bound here. */
  readonly namespaces: Namespaces;
  readonly start: number;
  /** Just after the start tag. */
  readonly openingEnd: number;
  /** Where the end tag begins; of an empty element this, `openingEnd` and `end` are one place. */
  closingStart: number;
  end: number;
  readonly children: NativeElement[] = [];
  readonly #text: string;

  constructor(text: string, name: string, namespaces: Namespaces, start: number, openingEnd: number) {
    this.#text = text;
    this.name = name;
    this.namespaces = namespaces;
    const colon = name.indexOf(':');
    this.namespace = namespaces[colon < 0 ? '' : name.slice(0, colon)] ?? '';
    this.start = start;
    this.openingEnd = openingEnd;
    this.closingStart = openingEnd;
    this.end = openingEnd;
  }

  get localName(): string {
    return this.name.slice(this.name.indexOf(':') + 1);
  }

  /** The element's text, from its start tag to its end tag. */
  get xml(): string {
    return this.#text.slice(this.start, this.end);
  }
}

const predeclared: Namespaces = { xml: 'http://www.w3.org/XML/1998/namespace' };

/**
 * The root element of a text with everything below it. Fails when the text is not well nested or its root has
 * another local name; with `validate` also when the root lies in another namespace. `inherited` holds bindings that
 * apply as if they were declared around the text.
 */
export function elementNamed(
  text: string,
  localName: string,
  inherited: Namespaces | undefined,
  namespace: string,
  validate = true,
): NativeElement {
  const root = rootElement(text, inherited);
  if (root.localName !== localName) throw new Error(`Expected <${localName}>, found <${root.name}>`);
  if (validate && root.namespace !== namespace) throw new Error(`<${root.name}> lies in another namespace`);
  return root;
}

/** The root element of a text, whatever its name. Fails as `elementNamed` does. */
export function rootElement(text: string, inherited: Namespaces = {}): NativeElement {
  const tokens = new XmlTokens(text);
  const open: NativeElement[] = [];
  const outer = { ...predeclared, ...inherited };
  let root: NativeElement | undefined;
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === START || kind === EMPTY) {
      if (tokens.oddTag) throw new Error(`The tag at ${tokens.start} can't be read`);
      const parent = open.at(-1);
      if (parent === undefined && root !== undefined) throw new Error('The text holds several root elements');
      const name = text.slice(tokens.start + 1, tokens.nameEnd);
      const namespaces = bindings(tokens, parent?.namespaces ?? outer);
      const element = new NativeElement(text, name, namespaces, tokens.start, tokens.end);
      if (parent === undefined) root = element;
      else parent.children.push(element);
      if (kind === START) open.push(element);
    } else if (kind === END) {
      const element = open.pop();
      const name = text.slice(tokens.start + 2, tokens.nameEnd);
      if (element?.name !== name) throw new Error(`</${name}> at ${tokens.start} ends no open element`);
      element.closingStart = tokens.start;
      element.end = tokens.end;
    } else if (kind === BROKEN) throw new Error(`The tag at ${tokens.start} never ends`);
  }
  if (root === undefined) throw new Error('The text holds no element');
  if (open.length > 0) throw new Error(`<${open.at(-1)!.name}> is never closed`);
  return root;
}

function bindings(tokens: XmlTokens, outer: Namespaces): Namespaces {
  const { text, attributes, attributesLength } = tokens;
  let own: Record<string, string> | undefined;
  for (let at = 0; at < attributesLength; at += 4) {
    if (!text.startsWith('xmlns', attributes[at])) continue;
    const name = text.slice(attributes[at], attributes[at + 1]);
    if (name !== 'xmlns' && name[5] !== ':') continue;
    own ??= { ...outer };
    own[name.slice(6)] = decodeSlideXmlEntities(text.slice(attributes[at + 2], attributes[at + 3]));
  }
  return own ?? outer;
}
