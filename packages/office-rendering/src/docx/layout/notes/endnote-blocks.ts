// Endnotes are part of the text: they follow it at the end of the document, or of the section that refers to them.

import type { WordBlock, WordDocumentModel } from '#docx/model/document.ts';
import type { DrawingImage } from '#docx/model/drawing.ts';
import { inLinePlacement } from '#docx/model/drawing.ts';
import type { WordNote } from '#docx/model/notes.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { OBJECT_CHARACTER, type WordTextRun } from '#docx/model/run.ts';
import type { WordSection } from '#docx/model/section.ts';
import { endnotesInReferenceOrder, noteBlocks } from './note-stories.ts';

/**
 * The two belong together: startBlock and endBlock of each section count in these blocks, with
 * endBlock exclusive.
 */
export interface FlowingText {
  readonly blocks: readonly WordBlock[];
  readonly sections: readonly WordSection[];
}

/** The document's own blocks and sections where it has no endnotes. */
export function withEndnotes(doc: WordDocumentModel, sections: readonly WordSection[]): FlowingText {
  const notes = doc.notes.some(note => note.kind === 'endnote') ? endnotesInReferenceOrder(doc) : [];
  if (notes.length === 0) return { blocks: doc.blocks, sections };
  // Empty for each section that doesn't place its notes at its own end.
  const own = sections.map(section => notesOfSection(notes, section, doc));
  const blocks: WordBlock[] = [];
  const placed: WordSection[] = [];
  // Notes met but not yet set; they pass from section to section until one prints them.
  const waiting: WordNote[] = [];
  for (const [index, section] of sections.entries()) {
    // Inserted notes shift all that follows, so bounds are counted anew. If sections 0–3 and 3–5
    // get two blocks of notes after the first, they become 0–5 and 5–7.
    const startBlock = blocks.length;
    blocks.push(...doc.blocks.slice(section.startBlock, section.endBlock));
    waiting.push(...own[index]!);
    const isLast = index === sections.length - 1;
    // Notes that no section claimed come at the very end, behind those still waiting.
    if (isLast) waiting.push(...notes.filter(note => !own.some(list => list.includes(note))));
    // The last section prints what is left even if it suppresses endnotes, since no later one
    // could take it.
    if (
      waiting.length > 0 &&
      (isLast || (section.endnotes?.position === 'sectEnd' && !section.suppressEndnotes))
    ) {
      blocks.push(...separatorBlocks(doc), ...waiting.flatMap(noteBlocks));
      // Emptied so that a later section doesn't print the same notes again.
      waiting.length = 0;
    }
    placed.push({ ...section, startBlock, endBlock: blocks.length });
  }
  return { blocks, sections: placed };
}

/** The notes that a section refers to, in their order. */
function notesOfSection(
  notes: readonly WordNote[],
  section: WordSection,
  doc: WordDocumentModel,
): readonly WordNote[] {
  if (section.endnotes?.position !== 'sectEnd') return [];
  const referred = endnotesInReferenceOrder(
    doc,
    doc.blocks.slice(section.startBlock, section.endBlock),
    true,
  );
  // Filtering the full list keeps the document's order and the same note objects, which the search
  // for unclaimed notes compares by identity.
  return notes.filter(note => referred.includes(note));
}

/**
 * Gives the same ruled copy for the same paragraph each time, and lets it go along with that
 * paragraph.
 */
const separators = new WeakMap<WordParagraph, WordParagraph>();

function separatorBlocks({ noteSeparators }: WordDocumentModel): readonly WordBlock[] {
  const story = noteSeparators?.endnote?.separator;
  if (!story) return [];
  const blocks = story.blocks ?? story.paragraphs;
  // Found by its index among the story's paragraphs, then matched by identity among the blocks.
  // Without a rule the blocks stay as they are.
  const holder = story.rule && story.paragraphs[story.rule.paragraph];
  return blocks.map(block => (block === holder ? withRule(holder) : block));
}

/** The line stands in the text like a flat picture. */
function withRule(paragraph: WordParagraph): WordParagraph {
  let found = separators.get(paragraph);
  if (!found) {
    const { source } = paragraph;
    const rule: DrawingImage = {
      dataUri: '',
      width: 144,
      height: 0.5,
      source,
      anchorParagraph: source,
      inline: true,
      behindText: false,
      ...inLinePlacement,
      shape: { geometry: { kind: 'preset', preset: 'rect' } },
      paint: { fill: { type: 'solid', color: '#000000' } },
    };
    // The picture hangs on a single object character, whose advance is taken from the rule's
    // width, 144, so that both stay equal.
    const run: WordTextRun = {
      text: OBJECT_CHARACTER,
      font: paragraph.paragraphMarkFont,
      source: { ...source, offset: 0 },
      advance: rule.width,
      inlineImage: rule,
      numberingMarker: true,
    };
    // The paragraph is copied with the run added at its end; the model's own one isn't changed.
    separators.set(
      paragraph,
      (found = { ...paragraph, runs: [...paragraph.runs, run], hasInlineDrawing: true }),
    );
  }
  return found;
}
