// Puts the new document together: an old one's stories, styles and lists in the parts of a new package.
import { changedPackage } from '#core/package/changed-package.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { Media } from '#legacy/art/media.ts';
import { EmbeddedFiles } from '#legacy/shared/embedded-files.ts';
import type { LeftOut } from '#legacy/shared/left-out.ts';
import type { OldFile } from '#legacy/shared/old-file.ts';
import { carryProperties } from '#legacy/shared/property-sets.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import { dttmDate } from '#legacy/word/read/properties/looks.ts';
import type { WordDocument } from '#legacy/word/read/word-document.ts';
import { addBookmarks } from '#legacy/word/write/bookmarks.ts';
import { DocxWriter } from '#legacy/word/write/docx-writer.ts';
import { Drawings } from '#legacy/word/write/drawings.ts';
import { writeHeaders } from '#legacy/word/write/headers.ts';
import { revisionAttrs } from '#legacy/word/write/markup/run-properties.ts';
import { sectionXml } from '#legacy/word/write/markup/section-markup.ts';
import { referToNotes, writeNotes } from '#legacy/word/write/notes.ts';
import { RunWriter } from '#legacy/word/write/run-writer.ts';
import type { Revision } from '#legacy/word/write/runs.ts';
import { StoryMarks } from '#legacy/word/write/story-marks.ts';
import { MAIN, partBytes, type Writing } from '#legacy/word/write/writing.ts';
import { numberingXml } from './numbering-part.ts';
import { OldLists } from './old-numbering.ts';
import { Part } from './part.ts';
import { settingsXml } from './settings-part.ts';
import { stylesXml } from './styles-part.ts';

/** `blank` is a new document, of which only the theme and the person's own ways of writing numbers stay. */
export function writeWordPackage(
  doc: WordDocument,
  streams: Streams,
  blank: Uint8Array,
  leftOut: LeftOut,
  converted: OldFile['converted'],
): Uint8Array {
  // The blank package is only read. Changes gather in `parts` and are joined with it in the last
  // step.
  const pkg = new OfficePackage(blank);
  const parts = new StagedParts(pkg);
  carryProperties(streams, parts);
  const media = new Media(parts, 'word');
  const marks = new StoryMarks();
  // One counter serves bookmarks and tracked changes alike, so their ids never coincide. It counts
  // up first, so the first id is 1.
  let lastId = 0;
  const newId = () => ++lastId;
  // Each call uses up a new id, even for a revision that was already written elsewhere.
  const attrs = ({ ibst, dttm }: Revision) => revisionAttrs(newId(), doc.reviewers[ibst], dttmDate(dttm));
  const objects = { streams, files: new EmbeddedFiles(parts, 'word', converted) };
  // `writer` is declared further down, because the drawings, the run writer and the story writer
  // need one another. The arrow looks it up only when called, so no drawing may be written before
  // that declaration has run.
  const drawings = new Drawings(doc, objects, leftOut, (start, end, part) =>
    writer.storyXml(start, end, part),
  );
  const runWriter = new RunWriter(doc, marks, drawings, attrs);
  const sections = new SectionEnds(doc);
  const oldLists = new OldLists(doc);
  const writer: DocxWriter = new DocxWriter(doc, {
    oldLists,
    runWriter,
    marks,
    attrs,
    sectionEnding: cp => sections.ending(cp),
  });
  const writing: Writing = { doc, parts, media, marks, runWriter, writer, leftOut };

  // Bookmarks and note references must be in place before any story is written: the run writer
  // takes marks and references as it passes their positions, and would miss those that come later.
  addBookmarks(writing, newId);
  referToNotes(writing);
  // Has to precede the main text, since sections that end within it read `headerRefs` as they are
  // written. Until it is set, they would get no references.
  sections.headerRefs = writeHeaders(writing);
  writeNotes(writing);
  // The main text runs from position 0 to where the footnotes begin. The last section's properties
  // follow it directly in the body.
  const text = writer.storyXml(0, doc.stories.footnotes, new Part(MAIN, parts, media), undefined, true);
  parts.take(MAIN, partBytes('document', `<w:body>${text}${sections.last()}</w:body>`));
  parts.take('word/styles.xml', partBytes('styles', stylesXml(doc)));
  // Read from the blank package, as `settingsXml` carries a few of its elements over.
  const blankSettings = new TextDecoder().decode(pkg.bytes('word/settings.xml'));
  parts.take('word/settings.xml', partBytes('settings', settingsXml(doc, blankSettings)));
  // Comes after the stories, because `oldLists` gains lists while old paragraphs are being
  // numbered. Built earlier, this part would lack lists that paragraphs refer to.
  const numbering = numberingXml(doc, oldLists);
  // Without lists, the numbering part of the blank document must not stay behind either.
  if (numbering) parts.take('word/numbering.xml', partBytes('numbering', numbering));
  else parts.remove('word/numbering.xml');
  return changedPackage(pkg, parts).toBytesView();
}

/** The properties of sections: those of the last one stand behind the text, all others where they end. */
class SectionEnds {
  /** What refers to the headers and footers of each section. */
  headerRefs: readonly string[] = [];
  readonly #doc: WordDocument;
  /**
   * From the position where a section ends to its index, without the last section. Ends at 50, 120
   * and 200 give 50 → 0 and 120 → 1, so `ending(200)` is empty and `last()` writes section 2.
   */
  readonly #ends: ReadonlyMap<number, number>;

  constructor(doc: WordDocument) {
    this.#doc = doc;
    this.#ends = new Map(doc.sections.slice(0, -1).map(({ end }, index) => [end, index]));
  }

  ending(cp: number): string {
    const index = this.#ends.get(cp);
    // Compared with undefined, because index 0 is a valid find.
    return index === undefined ? '' : this.sectPr(index);
  }

  last(): string {
    return this.sectPr(this.#doc.sections.length - 1);
  }

  /**
   * The last argument is true for the first section alone. A section without references gets an
   * empty text for them.
   */
  sectPr(index: number): string {
    return sectionXml(this.#doc.sections[index]!, this.headerRefs[index] ?? '', index === 0);
  }
}
