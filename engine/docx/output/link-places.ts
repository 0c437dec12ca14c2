// Where links within a document lead: the places of its bookmarks on the pages.
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { caretBox } from '#docx/layout/places/text-places.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';

/** A bookmark of the text: its name, its page counted from 0, and points from the page's top. */
export type LinkPlace = readonly [anchor: string, page: number, top: number];

/** `pages` are all laid out. */
export function linkPlaces(model: WordDocumentModel, pages: WordPages): readonly LinkPlace[] {
  let near = 0;
  return new WordEditingDocument(model).paragraphs.flatMap(({ node, id }) => {
    if (walkShared(node, 'bookmarkStart').length === 0) return [];
    return positioned(flattenInline(node)).flatMap((item): readonly LinkPlace[] => {
      const name = hasLocalName(item.node, 'bookmarkStart') && attribute(item.node, 'name');
      const place = { paragraph: { part: model.part, address: id }, offset: item.start };
      const box = name ? caretBox(pages, place, near) : undefined;
      if (!name || !box) return [];
      near = box.page;
      return [[name, box.page, box.y]];
    });
  });
}
