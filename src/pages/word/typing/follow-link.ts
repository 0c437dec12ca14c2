// Following a link: to a place in the document, or out of the application after it asked.
import { attribute } from '#core/lossless/attributes.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { fieldCodeAt } from '#docx/edit/references/fields/field-commands.ts';
import { linkAt } from '#docx/edit/references/links/hyperlinks.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { fieldHyperlink } from '#docx/read/fields/field-links.ts';
import { openAddress } from '#pages/shared/links/open-address.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';

/** Goes where the link at the selection leads; false where there is no link. */
export function followLink(view: WordRooms, selection: WordSelection): boolean {
  const { document } = view.session;
  const address = linkAt(document, selection)?.address ?? referenceAt(view, selection);
  if (!address) return false;
  if (!address.startsWith('#')) {
    openAddress(address, view.host);
    return true;
  }
  const place = bookmarkPlace(view, address.slice(1));
  if (place) view.select(place);
  return true;
}

/** Where a reference leads to a heading, its number or its page. */
function referenceAt(view: WordRooms, selection: WordSelection): string | undefined {
  const field = fieldCodeAt(view.session, selection);
  const target = field && fieldHyperlink(field.code);
  return target && 'anchor' in target ? `#${target.anchor}` : undefined;
}

function bookmarkPlace(view: WordRooms, name: string): WordSelection | undefined {
  const { paragraphs } = view.session.document;
  for (const [index, { node }] of paragraphs.entries()) {
    const mark = positioned(flattenInline(node)).find(
      item => hasLocalName(item.node, 'bookmarkStart') && attribute(item.node, 'name') === name,
    );
    if (mark) return caretAt(index, mark.start);
  }
  return undefined;
}
