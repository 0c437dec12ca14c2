// Writes the speaker notes of a slide.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { addLink, linkedPart } from '#pptx/building/package-links.ts';
import type { NotesFormat, NotesMark } from '#pptx/deck-model/notes.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { ensureNotesMaster } from '#pptx/edit/masters/ensure-master.ts';
import { copyCorners } from '#pptx/edit/masters/page-footers.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { editPart, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { makeInsertedShapeIdAllocator } from '#pptx/edit/shapes/insert/free-ids.ts';
import { emptyTextBody, newPlaceholder } from '#pptx/edit/shapes/insert/new-shape.ts';
import { retypedLines } from '#pptx/edit/text/body/retype-lines.ts';
import { lineBreak, storedPieces } from '#pptx/edit/text/body/stored-text.ts';
import { writeLines } from '#pptx/edit/text/body/write-lines.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import { ensureContentTypeOverride } from '#pptx/stored/links/edit-content-types.ts';
import { nextRelatedPartPath } from '#pptx/stored/links/edit-relationships.ts';
import { appendNativeShapeFragments } from '#pptx/stored/shape-index/append-shapes.ts';
import { tr } from '#types/tr.ts';

/**
 * Marks count characters in the text, and line breaks are looked up by the number of the line, so
 * both only fit the text they came with.
 */
export interface NotesEdit {
  /** Lines separated by line feeds. */
  readonly text: string;
  /** Bold, italic and underlined stretches; without them what stays keeps its look. */
  readonly marks?: readonly NotesMark[];
  /** Whether each line follows a line break inside its paragraph, as the deck model tells it. */
  readonly lineBreaks?: NotesFormat['lineBreaks'];
  /** In which the paragraphs are that change. */
  readonly lang?: string;
}

/** Replaces a slide's notes: what stayed keeps its markup. A slide without a notes page gets one. */
export function writeSlideNotes(scope: EditScope, slide: string, notes: NotesEdit): void {
  const existing = linkedPart(scope.parts, slide, 'notesSlide');
  // Empty notes are no reason to make a page. On a page that exists they go on and clear its text.
  if (existing === undefined && notes.text === '') return;
  const page = existing ?? addNotesPage(scope, slide);
  // This has to come before the edit below, which takes for granted that there is a body
  // placeholder.
  if (!holdsBody(scope.text(page))) addBody(scope, page);
  const surroundings = textPartOf(scope, page);
  editPart(scope, page, root => {
    const shape = walk(root, 'sp').find(isBody)!;
    if (first(shape, 'txBody') === undefined) setChild(shape, emptyTextBody(deckLanguage(scope.builder)));
    const body = first(shape, 'txBody')!;
    const before = elements(body, 'p').map(notesLine);
    // Marks come last because their offsets count in the new text, not in the stored one.
    const written = withMarks(retypedLines(before, paragraphsOf(notes)), notes.marks);
    const { lang } = notes;
    // Lines are compared by position: with A and B stored and A and C given, only C gets the
    // language. A change of marks alone doesn't count, as only the text is compared.
    const inLanguage = (line: SlideTextLine) => ({ ...line, runs: line.runs.map(run => ({ ...run, lang })) });
    const lines = lang
      ? written.map((line, index) => (line.text === before[index]?.text ? line : inLanguage(line)))
      : written;
    writeLines(body, before, lines, surroundings);
  });
}

const isBody = (shape: LosslessNode) => attribute(placeholderOf(shape), 'type') === 'body';
const holdsBody = (page: string) => walk(parseElement(page), 'sp').some(isBody);

/** A stored paragraph with the few things that notes show of it. */
function notesLine(paragraph: LosslessNode): SlideTextLine {
  // Pieces without text drop out before the numbering, so the index counts only those that are
  // left. The line's text is the runs joined together, so offsets into the one also fit the other.
  const runs = storedPieces(paragraph)
    .filter(piece => piece.text !== '')
    .map(
      ({ node, text }, index): SlideTextRun => ({
        ...marksOf(first(node, 'rPr')),
        text,
        _sourceRunIndex: index,
      }),
    );
  return { level: 0, text: runs.map(run => run.text).join(''), runs };
}

/**
 * What is off is left out instead of set to false. Any kind of underline other than none counts as
 * underlined.
 */
function marksOf(properties: LosslessNode | undefined): Omit<SlideTextRun, 'text'> {
  const isOn = (name: string) => ['1', 'true'].includes(attribute(properties, name) ?? '');
  return {
    ...(isOn('b') && { bold: true }),
    ...(isOn('i') && { italic: true }),
    ...((attribute(properties, 'u') ?? 'none') !== 'none' && { underline: true }),
  };
}

/**
 * Joins a line to the paragraph before it where it follows a line break: a, b and c with a break
 * at b become two paragraphs, a with b and then c. The first line starts a paragraph whatever its
 * flag says. A carriage return with its line feed is one separator, as the pattern tries that pair
 * first.
 */
function paragraphsOf({ text, lineBreaks = [] }: NotesEdit): string[] {
  const paragraphs: string[] = [];
  for (const [index, line] of text.split(/\r\n|\r|\n/).entries()) {
    if (lineBreaks[index] && paragraphs.length > 0) paragraphs.push(`${paragraphs.pop()}${lineBreak}${line}`);
    else paragraphs.push(line);
  }
  return paragraphs;
}

/** The lines with these stretches marked and all others plain. */
function withMarks(
  lines: readonly SlideTextLine[],
  marks: readonly NotesMark[] | undefined,
): SlideTextLine[] {
  // No marks at all means that the runs keep their look, while an empty list makes everything
  // plain.
  if (marks === undefined) return [...lines];
  // Where the current run starts in the whole text, counted over all lines.
  let offset = 0;
  const cuts = new Set(marks.flatMap(mark => [mark.start, mark.end]));
  return lines.map(line => {
    const runs = line.runs.flatMap(run => {
      const pieces: SlideTextRun[] = [];
      for (let from = 0; from < run.text.length; ) {
        let to = from + 1;
        // Runs are cut at both ends of a mark, so a piece is either wholly inside or wholly
        // outside it. With a mark from 6 to 11, "Hello world" gives "Hello " and "world". Starting
        // one further on means that no piece is empty and the loop moves forward. Where marks
        // overlap, the first in the list decides alone.
        while (to < run.text.length && !cuts.has(offset + to)) to++;
        const mark = marks.find(each => each.start <= offset + from && offset + from < each.end);
        // The old look is taken off, and the rest stays on every piece, including the number of
        // the stored run it came from.
        const { bold: _b, italic: _i, underline: _u, ...rest } = run;
        const { bold, italic, underline } = mark ?? {};
        pieces.push({
          ...rest,
          ...(bold && { bold }),
          ...(italic && { italic }),
          ...(underline && { underline }),
          text: run.text.slice(from, to),
        });
        from = to;
      }
      offset += run.text.length;
      return pieces;
    });
    // The separator between two paragraphs counts as one character: after "ab" the next line
    // starts at 3.
    offset++;
    return { ...line, runs };
  });
}

const namespaces =
  'xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships" xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main"';

/** A notes page with the slide's picture and room for its notes. */
function addNotesPage(scope: EditScope, slide: string): string {
  const { builder, parts } = scope;
  const master = ensureNotesMaster(builder);
  const path = nextRelatedPartPath(parts, '/ppt/notesSlides/notesSlide0.xml');
  // The picture has no place of its own and takes that of the master's placeholder of the same
  // type. The body for the text isn't made here; writeSlideNotes adds it when it finds none.
  const image = create('p:sp', {}, [
    create('p:nvSpPr', {}, [
      create('p:cNvPr', { id: 2, name: 'Slide Image Placeholder 1' }),
      create('p:cNvSpPr', {}, [create('a:spLocks', { noGrp: 1, noRot: 1, noChangeAspect: 1 })]),
      create('p:nvPr', {}, [create('p:ph', { type: 'sldImg' })]),
    ]),
    create('p:spPr'),
  ]);
  builder.setPartXml(
    path,
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<p:notes ${namespaces}><p:cSld><p:spTree><p:nvGrpSpPr><p:cNvPr id="1" name=""/><p:cNvGrpSpPr/><p:nvPr/></p:nvGrpSpPr><p:grpSpPr/>${serialize(image)}</p:spTree></p:cSld><p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:notes>`,
  );
  const type = 'application/vnd.openxmlformats-officedocument.presentationml.notesSlide+xml';
  ensureContentTypeOverride(parts, path, type);
  // The page and its slide point to each other: the slide's link is how the page is found next
  // time. The link to the master has to be there before addBody, which looks up the body's index
  // through it.
  addLink(parts, path, 'notesMaster', master);
  addLink(parts, path, 'slide', slide);
  addLink(parts, slide, 'notesSlide', path);
  // Brings in what was set for the corners before this page existed.
  const corners = parseElement(scope.text(master));
  editPart(scope, path, root => copyCorners(corners, root, deckLanguage(builder)));
  return path;
}

/**
 * Works on the stored text, so the id is chosen from those in use on the page. The number in the
 * name is one less than the id.
 */
function addBody(scope: EditScope, page: string): void {
  scope.rewrite(page, text => {
    const id = makeInsertedShapeIdAllocator(text)();
    const slot = { type: 'body', index: bodyIndex(scope, page) };
    const shape = newPlaceholder(
      id,
      `${tr('Notes Placeholder')} ${Number(id) - 1}`,
      slot,
      deckLanguage(scope.builder),
    );
    return appendNativeShapeFragments(text, [serialize(shape)]);
  });
}

/** The index by which notes find their place on the master. */
function bodyIndex(scope: EditScope, page: string): number {
  // Falls back to 1 when there is no master, no body on it or no index. A stock master gives 3.
  const master = linkedPart(scope.parts, page, 'notesMaster');
  const shapes = master ? walk(parseElement(scope.text(master)), 'sp') : [];
  return Number(attribute(placeholderOf(shapes.find(isBody) ?? create('p:sp')), 'idx') ?? 1);
}
