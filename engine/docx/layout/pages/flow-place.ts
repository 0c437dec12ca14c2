// Where a document's text goes on: behind a block, or in the middle of one.
import type { CarriedNote } from '#docx/layout/notes/note-area.ts';
import type { TablePlace } from '#docx/layout/tables/table-box.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordSection } from '#docx/model/section.ts';
import type { TextPlace } from '#lines/fill-line.ts';

export interface FlowPlace {
  /** The block's index in the document; behind the last one the document is over. */
  readonly block: number;
  /** Where the paragraph goes on that the last column didn't hold whole. */
  readonly text?: TextPlace;
  readonly table?: TablePlace;
}

/** All that a page needs to know of those before it: two pages that start alike with the same blocks are alike. */
export interface PageStart {
  readonly place: FlowPlace;
  /** The number that the page shows. */
  readonly number: number;
  readonly isFirstOfSection: boolean;
  /** Somebody set the break before this page, which keeps the space above its first paragraph. */
  readonly isSetBreak: boolean;
  /** The number of the first line, where lines are numbered through. */
  readonly line: number;
  /** Footnotes that go on from the page before. */
  readonly notes: readonly CarriedNote[];
}

/** The document's sections; a model without them is one section. */
export function sectionsOf(doc: WordDocumentModel): readonly WordSection[] {
  if (doc.sections?.length) return doc.sections;
  const { page, headers, footers, blocks } = doc;
  return [{ startBlock: 0, endBlock: blocks.length, page, headers, footers, breakType: 'nextPage' }];
}

/** The index of the section that holds a block; of the last one for places behind the text. */
export function sectionIndexOf(sections: readonly WordSection[], block: number): number {
  let low = 0;
  let high = sections.length - 1;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (block < sections[middle]!.endBlock) high = middle;
    else low = middle + 1;
  }
  return low;
}
