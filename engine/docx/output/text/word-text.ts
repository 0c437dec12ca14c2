// The open story of a Word document as lines of text, which name paragraphs by the numbers that edits take.
import { chartText } from '#charts/edit/facts/chart-text.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { commentMarkers } from '#docx/edit/comments/comment-anchors.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { toldText } from '#docx/edit/document/object-names.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { formFields, isEmptyResult } from '#docx/edit/forms/form-fields.ts';
import { chartPartIn } from '#docx/edit/objects/charts/chart-commands.ts';
import { diagramDataIn } from '#docx/edit/objects/diagrams/diagram-commands.ts';
import { type Drawing, drawingsIn } from '#docx/edit/objects/find-drawing.ts';
import type { ParagraphRange } from '#docx/edit/records/changed-paragraphs.ts';
import { styleList } from '#docx/edit/styles/style-list.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import { storyContent } from '#docx/model/section.ts';
import { wordChart } from '#docx/read/drawings/word-chart.ts';
import { diagramFacts } from '#smartart/model/diagram-facts.ts';
import { diagramText } from '#smartart/model/diagram-text.ts';

/**
 * Such as `[12] (Heading 1) Findings`: the number, what is special about the paragraph, and its text. Tables are told
 * by their cells' places.
 */
export function wordText(
  document: WordEditingDocument,
  { from, to }: ParagraphRange = { from: 0, to: Number.POSITIVE_INFINITY },
): string[] {
  const { model } = document;
  const styles = new Map(styleList(model).map(({ id, name }) => [id, name]));
  // Places are worked out from all blocks even when only a piece is told, since a row's number
  // depends on the rows before it.
  const cells = cellPlaces(model.blocks);
  // A negative start is raised to 0, because `slice` would count it from the end.
  return document.paragraphs.slice(Math.max(0, from), to).map((paragraph, offset) => {
    // The offset starts at 0 in each piece, so the start is added back: the number must be the
    // paragraph's place in the whole document, or edits would hit another one.
    const index = Math.max(0, from) + offset;
    const read = paragraphModel(document, index);
    const facts = [cells.get(paragraph.id), styleOf(read, styles), read?.listMarker, ...changesIn(read)];
    const told = facts.filter(fact => fact !== undefined && fact !== '').join('; ');
    const objects = [...drawingsIn(paragraph.node)].flatMap(drawing => drawingText(document, drawing));
    const names = objects.length > 0 ? ` [objects: ${objects.join(', ')}]` : '';
    // An empty paragraph without facts gives only its number, such as `[3]`, as the blank after it
    // is trimmed.
    return `[${index}]${told && ` (${told})`} ${shownText(paragraph.text, read)}${names}${fieldsIn(paragraph.node)}${linksIn(read)}`.trimEnd();
  });
}

/** Form fields by the numbers that edits take: an empty text shows only blanks. Boxes to tick stand in the text itself. */
function fieldsIn(paragraph: LosslessNode): string {
  // `at` counts the boxes to tick as well, though they are left out here: a text field after one
  // box is told as 1. Filtering before counting would shift the numbers.
  const told = formFields(paragraph).flatMap(({ kind, shown, entries }, at) => {
    if (kind === 'checkbox') return [];
    if (kind === 'dropdown') return [`${at} one of ${entries.map(entry => `“${entry}”`).join(', ')}`];
    return [`${at} ${isEmptyResult(shown) ? 'empty' : `“${shortened(shown)}”`}`];
  });
  return told.length > 0 ? ` [form fields: ${told.join('; ')}]` : '';
}

/** Links to pages, which a new text for the paragraph may lose: `set_link` makes them anew. */
function linksIn(read: WordParagraph | undefined): string {
  const links: { uri: string; text: string }[] = [];
  let last: string | undefined;
  for (const { hyperlink, text } of read?.runs ?? []) {
    const uri = hyperlink?.uri;
    // Runs side by side with one address are one link, as when part of its words is bold. The test
    // for an address comes first because two runs without a link also have equal values, and there
    // may be no link yet to add to.
    if (uri && uri === last) links.at(-1)!.text += text;
    else if (uri) links.push({ uri, text });
    // This is also set for a run without a link, so plain words between two links to the same page
    // keep them apart.
    last = uri;
  }
  const told = links.map(({ uri, text }) => (text === uri ? uri : `"${shortened(text)}" → ${uri}`));
  return told.length > 0 ? ` [links: ${told.join(', ')}]` : '';
}

/** By its name, a chart with its numbers. */
function drawingText(document: WordEditingDocument, drawing: Drawing): readonly string[] {
  // An object without a name gives no entry, and a paragraph whose objects all lack names gets no
  // `[objects: …]`.
  const name = attribute(first(drawing.position, 'docPr'), 'name');
  if (name === undefined) return [];
  const part = chartPartIn(document, drawing);
  const { chart } = part === undefined ? {} : wordChart(document.model, part);
  const data = diagramDataIn(document, drawing);
  const diagram = data === undefined ? undefined : diagramFacts(document.package.xml(data));
  const told = chart ? chartText(chart) : diagram && diagramText(diagram);
  return [`"${name}"${told ? ` (${told})` : ''}`];
}

/** What stands around the text: headers and footers, notes, text boxes and comments. */
export function surroundingText(document: WordEditingDocument): string[] {
  const { model } = document;
  const lines: string[] = [];
  const stories = (model.sections ?? []).flatMap(({ headers, footers }) => [
    ...Object.values(headers).map(story => ['Header', story] as const),
    ...Object.values(footers).map(story => ['Footer', story] as const),
  ]);
  // Sections can share a header or footer. The map by part tells each part once, in the order in
  // which the parts are first met.
  for (const [name, story] of new Map(stories.map(each => [each[1].part, each])).values())
    lines.push(`${name}: ${textOfBlocks(storyContent(story))}`);
  for (const { kind, label, blocks, paragraphs } of model.notes)
    lines.push(
      `${kind === 'footnote' ? 'Footnote' : 'Endnote'} ${label}: ${textOfBlocks(blocks ?? paragraphs)}`,
    );
  // The ids of paragraphs are compared with addresses, here and in `cellPlaces`, so both must keep
  // the same form.
  const indexes = new Map(document.paragraphs.map(({ id }, index) => [id, index]));
  for (const { anchorParagraph: at, blocks, paragraphs } of model.textBoxes) {
    // An address is looked up only when the anchor is in the part of the open story. A box
    // anchored elsewhere, such as in a header while the body is open, is told without a number.
    const index = at.part === document.story.part ? indexes.get(at.address) : undefined;
    lines.push(
      `Text box${index === undefined ? '' : ` on [${index}]`}: ${textOfBlocks(blocks ?? paragraphs)}`,
    );
  }
  return [...lines, ...commentText(document)].filter(line => !line.endsWith(': '));
}

/** Each comment with its id, and what it is about. */
export function commentText(document: WordEditingDocument): string[] {
  const places = commentPlaces(document);
  return document.model.comments.map(({ id, parentId, author, resolved, paragraphs }) => {
    // An answer names the comment it belongs to instead of a place. A comment for which no place
    // was found gets neither.
    const about = parentId === undefined ? places.get(id) : ` in answer to ${parentId}`;
    const state = resolved ? ' (resolved)' : '';
    return `Comment ${id} by ${author}${about ?? ''}${state}: ${textOfBlocks(paragraphs)}`;
  });
}

/** " on [4] “the words”" by the ids of comments. */
function commentPlaces(document: WordEditingDocument): ReadonlyMap<string, string> {
  const found = new Map<string, { readonly paragraph: number; text: string }>();
  // Spares reading the model of every paragraph when there is nothing to place.
  if (document.model.comments.length === 0) return new Map();
  for (const paragraph of document.paragraphs.keys()) {
    for (const { comments = [], text } of paragraphModel(document, paragraph)?.runs ?? []) {
      for (const id of comments) {
        const known = found.get(id);
        // A comment over several runs or paragraphs keeps the number of the first one and gathers
        // the text of all, with nothing between: "Three" and "four" become “Threefour”.
        if (known) known.text += text;
        else found.set(id, { paragraph, text });
      }
    }
  }
  // Those whose words are gone, or that are about an object, have their marks.
  if (document.model.comments.some(({ id, parentId }) => parentId === undefined && !found.has(id)))
    for (const [paragraph, { node }] of document.paragraphs.entries())
      for (const { id } of commentMarkers(node)) if (!found.has(id)) found.set(id, { paragraph, text: '' });
  // A place known only by its marks has no text and is told as ` on [4]`. The leading blank
  // belongs to the result, as `commentText` joins it directly to the author.
  const told = ({ paragraph, text }: { readonly paragraph: number; readonly text: string }) =>
    ` on [${paragraph}]${text === '' ? '' : ` “${shortened(text)}”`}`;
  return new Map(Array.from(found, ([id, place]) => [id, told(place)] as const));
}

/**
 * A text of 80 characters stays whole; one of 81 keeps its first 80 and gets the ellipsis.
 */
const shortened = (text: string, most = 80) => (text.length > most ? `${text.slice(0, most)}…` : text);

const normal = 'Normal';

function styleOf(read: WordParagraph | undefined, names: ReadonlyMap<string, string>): string | undefined {
  const id = read?.style.styleId;
  // A style that the list doesn't name is told by its id.
  const name = id === undefined ? undefined : (names.get(id) ?? id);
  // Left out by its name, not its id, so that ordinary paragraphs carry no style.
  return name === normal ? undefined : name;
}

/** "row 2, column 1" for the paragraphs of tables, by their addresses. */
function cellPlaces(blocks: readonly WordBlock[]): ReadonlyMap<string, string> {
  const places = new Map<string, string>();
  // Carries the place of the surrounding cell down into nested tables, which gives `row 1, column
  // 2, there row 1, column 1`. Paragraphs outside tables have no place and get no entry.
  const walk = (inside: readonly WordBlock[], place: string | undefined) => {
    for (const block of inside) {
      if (block.kind === 'paragraph') {
        if (place) places.set(block.source.address, place);
        continue;
      }
      block.rows.forEach(({ cells }, row) => {
        cells.forEach((cell, column) => {
          // The column is the cell's position among the cells of its row, counted from 1.
          const own = `row ${row + 1}, column ${column + 1}`;
          walk(cell.blocks ?? cell.paragraphs, place ? `${place}, there ${own}` : own);
        });
      });
    }
  };
  walk(blocks, undefined);
  return places;
}

/** Tracked changes, whose text the line holds, too. */
function changesIn(read: WordParagraph | undefined): readonly string[] {
  const changes: { type: string; text: string }[] = [];
  for (const { revision, text, numberingMarker } of read?.runs ?? []) {
    // A list label is told as a fact of its own in `wordText`, so its run adds nothing to the
    // changed text.
    if (!revision || numberingMarker) continue;
    // A move is told by what it does at this place: where the text left it counts as deleted,
    // where it arrived as inserted.
    const type = /^(?:deletion|moveFrom)$/.test(revision.type) ? 'deleted' : 'inserted';
    const last = changes.at(-1);
    if (last?.type === type) last.text += text;
    else changes.push({ type, text });
  }
  return changes.map(({ type, text }) => `tracked as ${type}: “${text}”`);
}

/**
 * Line breaks become a visible sign so that a paragraph stays on one line: "a\nb" is shown as `a ⏎
 * b`.
 */
const shownText = (text: string, read: WordParagraph | undefined): string =>
  toldText(text, read?.runs).text.replaceAll('\n', ' ⏎ ');

/** As edits take them. */
const pageSigns = { PAGE: '{page}', NUMPAGES: '{pages}', SECTIONPAGES: '{pages of the section}' };

/** The stored text of a page number is that of one page, or of none: it tells nothing of the document. */
function storyText({ display, text, pageField, pageFieldPrimary }: WordTextRun): string {
  // These two kinds are told by their own text, like runs outside a field; the signs below stand
  // only for page numbers and page counts.
  if (!pageField || pageField === 'CODE' || pageField === 'PAGEREF') return display ?? text;
  // The result of a field can span several runs. Only the primary one gives the sign and the
  // others give nothing, so `{page}` appears once per field.
  return pageFieldPrimary ? pageSigns[pageField] : '';
}

/**
 * Paragraphs and table rows are joined by slashes and the cells of a row by bars, with nested
 * tables handled by the same function. A paragraph "A" before a row with "b" and "c" gives `A / b
 * | c`. Blank paragraphs are dropped, so they leave no doubled slashes.
 */
const textOfBlocks = (blocks: readonly WordBlock[]): string =>
  blocks
    .flatMap(block =>
      block.kind === 'paragraph'
        ? block.runs.map(storyText).join('')
        : block.rows.map(({ cells }) =>
            cells.map(cell => textOfBlocks(cell.blocks ?? cell.paragraphs)).join(' | '),
          ),
    )
    .filter(text => text.trim() !== '')
    .join(' / ');
