// Following a link: to a place in the document, or out of the application after it asked.
import { attribute } from '#core/lossless/attributes.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { caretAt, type WordSelection } from '#docx/edit/document/positions.ts';
import { linkAt } from '#docx/edit/references/links/hyperlinks.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { openAddress } from '#pages/shared/open-address.ts';
import type { WordView } from '#pages/word/view/word-view.ts';

/** Goes where the link at the selection leads; false where there is no link. */
export function followLink(view: WordView, selection: WordSelection): boolean {
  const address = linkAt(view.session.document, selection)?.address;
  if (!address) return false;
  if (!address.startsWith('#')) {
    openAddress(address, view.host);
    return true;
  }
  const place = bookmarkPlace(view, address.slice(1));
  if (place) view.select(place);
  return true;
}

function bookmarkPlace(view: WordView, name: string): WordSelection | undefined {
  const { paragraphs } = view.session.document;
  for (const [index, { node }] of paragraphs.entries()) {
    const mark = positioned(flattenInline(node)).find(
      item => hasLocalName(item.node, 'bookmarkStart') && attribute(item.node, 'name') === name,
    );
    if (mark) return caretAt(index, mark.start);
  }
  return undefined;
}
