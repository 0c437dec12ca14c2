// What the layout of one document is made with: the document, its sections, and what breaks and remembers its lines.
import { ObjectIndex } from '#docx/layout/floats/object-index.ts';
import { type FlowingText, withEndnotes } from '#docx/layout/notes/endnote-blocks.ts';
import { footnotesIn } from '#docx/layout/notes/note-stories.ts';
import type { StoryLayout } from '#docx/layout/stories/story-layout.ts';
import { further, type TableReach } from '#docx/layout/tables/table-reach.ts';
import type { ParagraphLines } from '#docx/layout/text/paragraph-lines.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { WordNote } from '#docx/model/notes.ts';
import type { WordSection } from '#docx/model/section.ts';
import { sectionIndexOf, sectionsOf } from './flow-place.ts';

/** What had a say in what a page holds: nothing behind this block, and of a table nothing behind this place. */
export interface Reach {
  readonly block: number;
  readonly table?: TableReach;
}

export class LayoutJob {
  readonly doc: WordDocumentModel;
  readonly stories: StoryLayout;
  /** What stands in the pages' text: the document's blocks, and its endnotes. */
  readonly blocks: readonly WordBlock[];
  readonly sections: readonly WordSection[];
  readonly objects: ObjectIndex;
  readonly footnotes: ReadonlyMap<string, WordNote>;
  readonly #endnotes: FlowingText['endnotes'];

  constructor(doc: WordDocumentModel, stories: StoryLayout, locale?: string) {
    this.doc = doc;
    this.stories = stories;
    const { blocks, sections, endnotes } = withEndnotes(doc, sectionsOf(doc));
    this.blocks = blocks;
    this.sections = sections;
    this.#endnotes = endnotes;
    this.objects = new ObjectIndex(doc, stories.lines.measure, locale);
    stories.objects = this.objects;
    this.footnotes = footnotesIn(doc.notes);
  }

  #reach: Reach = { block: 0 };

  /** The last block that was looked at since the page began. */
  get reach(): Reach {
    return this.#reach;
  }

  /** Whoever looks at a block asks for it here, so that edits find the pages that they reach. */
  blockAt(index: number): WordBlock | undefined {
    if (index > this.#reach.block) this.beginReach(index);
    return this.blocks[index];
  }

  beginReach(block: number): void {
    this.#reach = { block };
  }

  /** Says how far a table was looked at that doesn't end here. A page may be tried several times. */
  lookAtTable(block: number, table: TableReach): void {
    const last = this.#reach;
    if (block === last.block) this.#reach = { block, table: last.table ? further(last.table, table) : table };
  }

  get lines(): ParagraphLines {
    return this.stories.lines;
  }

  sectionIndexOf(block: number): number {
    return sectionIndexOf(this.sections, block);
  }

  /** Whether a block belongs to the text of an endnote. */
  isEndnote(block: number): boolean {
    return this.#endnotes.some(({ start, end }) => block >= start && block < end);
  }

  /**
   * Whether a block is the empty paragraph that only carries its section's end. On a page of its own, it is what somebody
   * writes in who wants to fill that page.
   */
  takesNoLine(index: number, section: WordSection): boolean {
    if (index !== section.endBlock - 1) return false;
    const next = this.sections[this.sections.indexOf(section) + 1];
    const block = this.blockAt(index)!;
    if (next === undefined || block.kind !== 'paragraph') return false;
    if (block.hasInlineDrawing || block.hasAnchoredDrawing) return false;
    if (block.runs.some(run => run.text !== '' || run.fieldCode !== undefined)) return false;
    return index !== section.startBlock || (beginsPage(next) && !beginsPage(section));
  }

  /** Whether a section ends its page with a table and such a paragraph: there is no other place to write below the table. */
  endsBelowTable(index: number, section: WordSection): boolean {
    const next = this.sections[this.sections.indexOf(section) + 1];
    const isBelow = index > section.startBlock && this.blockAt(index - 1)?.kind === 'table';
    return isBelow && next !== undefined && beginsPage(next);
  }
}

const beginsPage = ({ breakType }: WordSection): boolean => /Page$/.test(breakType);
