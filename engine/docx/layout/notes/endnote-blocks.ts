// Endnotes are part of the text: they follow it at the end of the document, or of the section that refers to them.
import { leftToRightColumnBox } from '#docx/layout/pages/column-boxes.ts';
import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import { type DrawingImage, inLinePlacement } from '#docx/model/drawing.ts';
import type { WordNote } from '#docx/model/notes.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { OBJECT_CHARACTER, type WordTextRun } from '#docx/model/run.ts';
import type { WordSection } from '#docx/model/section.ts';
import { WORD_JOINER } from '#lines/prepared-text.ts';
import { endnotesInReferenceOrder, noteBlocks } from './note-stories.ts';
import { noteSettings } from './page-labels.ts';
import { SHORT_RULE } from './separators.ts';

export interface FlowingText {
  readonly blocks: readonly WordBlock[];
  readonly sections: readonly WordSection[];
  /** Where the text of notes stands among the blocks, without the line above it. */
  readonly endnotes: readonly BlockRange[];
}

interface BlockRange {
  readonly start: number;
  readonly end: number;
}

/** The document's own blocks and sections where it has no endnotes. */
export function withEndnotes(doc: WordDocumentModel, sections: readonly WordSection[]): FlowingText {
  const notes = doc.notes.some(note => note.kind === 'endnote') ? referredEndnotes(doc) : [];
  if (notes.length === 0) return { blocks: doc.blocks, sections, endnotes: [] };
  const own = sections.map(section => notesOfSection(notes, section, doc));
  const blocks: WordBlock[] = [];
  const placed: WordSection[] = [];
  const waiting: WordNote[] = [];
  const endnotes: BlockRange[] = [];
  for (const [index, section] of sections.entries()) {
    const startBlock = blocks.length;
    blocks.push(...doc.blocks.slice(section.startBlock, section.endBlock));
    waiting.push(...own[index]!);
    const isLast = index === sections.length - 1;
    if (isLast) waiting.push(...notes.filter(note => !own.some(list => list.includes(note))));
    if (waiting.length > 0 && (isLast || (standsBehindSection(doc, section) && !section.suppressEndnotes))) {
      blocks.push(...separatorBlocks(doc, section));
      const start = blocks.length;
      blocks.push(...waiting.flatMap(noteBlocks));
      endnotes.push({ start, end: blocks.length });
      waiting.length = 0;
    }
    placed.push({ ...section, startBlock, endBlock: blocks.length });
  }
  return { blocks, sections: placed, endnotes };
}

/** A note whose mark was deleted shows no longer. Footnotes may hold marks of endnotes. */
function referredEndnotes(doc: WordDocumentModel): readonly WordNote[] {
  const footnotes = doc.notes.filter(note => note.kind === 'footnote').flatMap(noteBlocks);
  return endnotesInReferenceOrder(doc, [...doc.blocks, ...footnotes]);
}

const standsBehindSection = (doc: WordDocumentModel, section: WordSection): boolean =>
  noteSettings(doc, 'endnote', section).position === 'sectEnd';

/** The notes that a section refers to, in their order. */
function notesOfSection(
  notes: readonly WordNote[],
  section: WordSection,
  doc: WordDocumentModel,
): readonly WordNote[] {
  if (!standsBehindSection(doc, section)) return [];
  const referred = endnotesInReferenceOrder(doc, doc.blocks.slice(section.startBlock, section.endBlock));
  return notes.filter(note => referred.includes(note));
}

const separators = new WeakMap<WordParagraph, WordParagraph>();

function separatorBlocks({ noteSeparators }: WordDocumentModel, section: WordSection): readonly WordBlock[] {
  const story = noteSeparators?.endnote?.separator;
  if (!story) return [];
  const blocks = story.blocks ?? story.paragraphs;
  const holder = story.rule && story.paragraphs[story.rule.paragraph];
  const { width } = leftToRightColumnBox(section.page, section.columns, 0);
  return blocks.map(block => (block === holder ? withRule(holder, Math.min(SHORT_RULE, width)) : block));
}

/** The line stands in the text like a flat picture, in a line as high as its letters would be. */
function withRule(paragraph: WordParagraph, width: number): WordParagraph {
  const known = separators.get(paragraph);
  if (known?.runs.at(-1)?.advance === width) return known;
  const { source, paragraphMarkFont: font } = paragraph;
  const rule: DrawingImage = {
    dataUri: '',
    width,
    height: 0.5,
    source,
    anchorParagraph: source,
    inline: true,
    behindText: false,
    ...inLinePlacement,
    shape: { geometry: { kind: 'preset', preset: 'rect' } },
    paint: { fill: { type: 'solid', color: '#000000' } },
  };
  const place = { font, source: { ...source, offset: 0 }, numberingMarker: true };
  const letter: WordTextRun = { ...place, text: WORD_JOINER, advance: 0 };
  const line: WordTextRun = {
    ...place,
    text: OBJECT_CHARACTER,
    advance: width,
    inlineImage: rule,
    position: font.size / 4,
  };
  const made = { ...paragraph, runs: [...paragraph.runs, letter, line], hasInlineDrawing: true };
  separators.set(paragraph, made);
  return made;
}
