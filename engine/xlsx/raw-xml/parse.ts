// Reads XML into the tree that edits work on.
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { decodeXmlEntities } from '#core/xml/entities.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import { BROKEN, CDATA, EMPTY, END, OTHER, START, TEXT, XmlTokens } from '#core/xml/tokens.ts';
import { deepestElement } from '#core/xml/tree-reader.ts';
import type { RawDocument, RawElement, RawNode } from './element.ts';

/** The tree of a part. Refuses DTDs, entities, too deep nesting, repeated attributes and anything but one root. */
export function parseRawXml(source: string | Uint8Array): RawDocument {
  // A byte order mark would keep the `^` of the next pattern from matching, so it goes first.
  const text = (typeof source === 'string' ? source : decodeXmlPart(source)).replace(/^\uFEFF/, '');
  const declaration = /^<\?xml[^>]*\?>/.exec(text)?.[0] ?? '';
  // Scanning starts behind the declaration, which is kept apart and so doesn't turn up as a
  // verbatim node.
  const roots = elementsOf(text, declaration.length);
  if (roots.length !== 1) throw new MalformedXmlError('Expected one XML document element');
  return { declaration, root: roots[0] };
}

/** The element that a text of markup holds. */
export function parseFragment(xml: string): RawElement {
  return parseRawXml(xml).root;
}

/**
 * Keeps the elements not yet closed on the stack `open`, whose last entry receives each new node.
 * An element joins its parent when its tag starts, so children keep document order.
 */
function elementsOf(text: string, from: number): RawElement[] {
  const tokens = new XmlTokens(text, from);
  const roots: RawElement[] = [];
  const open: RawElement[] = [];
  // With nothing open the node is dropped, as happens to line breaks around the root.
  const add = (node: RawNode) => open.at(-1)?.children.push(node);
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    switch (kind) {
      case TEXT:
        // Line ends are unified before decoding, so a carriage return written as a reference
        // survives.
        add(decodeXmlEntities(text.slice(tokens.start, tokens.end).replace(/\r\n?/g, '\n')));
        break;
      case CDATA:
        // Cuts off the 9 characters of `<![CDATA[` and the 3 of `]]>`. References stay undecoded
        // here, since CDATA has none.
        add(text.slice(tokens.start + 9, tokens.end - 3).replace(/\r\n?/g, '\n'));
        break;
      case START:
      case EMPTY: {
        const element = elementAt(tokens);
        if (open.length > 0) add(element);
        else roots.push(element);
        // `push` returns the new depth. An EMPTY element never goes on the stack, as no end tag
        // will take it off.
        if (kind === START && open.push(element) > deepestElement) {
          throw new MalformedXmlError('OOXML nesting limit exceeded');
        }
        break;
      }
      case END: {
        const name = text.slice(tokens.start + 2, tokens.nameEnd);
        // With nothing open, `pop` gives undefined, so a stray end tag throws too.
        if (open.pop()?.name !== name) throw new MalformedXmlError(`</${name}> closes no open element`);
        break;
      }
      case OTHER:
        if (/^<!(?:DOCTYPE|ENTITY)/i.test(text.slice(tokens.start, tokens.start + 9))) {
          throw new MalformedXmlError('OOXML DTD/entity declarations are not supported');
        }
        add({ verbatim: text.slice(tokens.start, tokens.end) });
        break;
      case BROKEN:
        throw new MalformedXmlError(`a tag at ${tokens.start} never ends`);
    }
  }
  if (open.length > 0) throw new MalformedXmlError(`<${open.at(-1)!.name}> is never closed`);
  return roots;
}

function elementAt(tokens: XmlTokens): RawElement {
  const { text, attributes } = tokens;
  const name = text.slice(tokens.start + 1, tokens.nameEnd);
  if (tokens.oddTag) throw new MalformedXmlError(`the attributes of <${name}> can't be read`);
  const attrs = new Map<string, string>();
  // Four offsets per attribute: start and end of the name, then of the value.
  for (let at = 0; at < tokens.attributesLength; at += 4) {
    const key = text.slice(attributes[at], attributes[at + 1]);
    if (attrs.has(key)) throw new MalformedXmlError(`<${name}> has the attribute ${key} twice`);
    // Literal line breaks and tabs become spaces, CR LF a single one. Decoding comes after, so
    // `&#10;` remains a line break.
    const value = text.slice(attributes[at + 2], attributes[at + 3]).replace(/\r\n|[\r\n\t]/g, ' ');
    attrs.set(key, decodeXmlEntities(value));
  }
  return { name, attrs, children: [] };
}
