// What notes pages and handouts show in their corners: header, date, footer and number. The masters say it, and every
// notes page has its own copy.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { escapeText } from '#core/xml/entities.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { deckLanguage } from '#pptx/edit/presentation/language.ts';
import { editPart, identityOf, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { emptyTextBody, newPlaceholder } from '#pptx/edit/shapes/insert/new-shape.ts';
import { newField } from '#pptx/edit/text/fields.ts';
import { tr } from '#types/tr.ts';
import { ensureHandoutMaster, ensureNotesMaster, notesSize } from './ensure-master.ts';
import { defaultHandoutMasterXml, defaultNotesMasterXml } from './stock-masters.ts';

/**
 * The whole state, not a change to it: a date, header or footer that is left out gets hidden. An
 * empty string is not the same as leaving it out: the corner stays on, with an empty paragraph.
 */
export interface PageFooters {
  /** `field` is the type of a date that brings itself up to date, and `text` what it shows now. */
  readonly date?: { readonly text: string; readonly field?: string; readonly lang?: string };
  readonly header?: string;
  readonly footer?: string;
  readonly number: boolean;
}

/** In the order in which their flags are written. */
const corners = {
  sldNum: tr('Slide Number Placeholder'),
  hdr: tr('Header Placeholder'),
  ftr: tr('Footer Placeholder'),
  dt: tr('Date Placeholder'),
} as const;
type Corner = keyof typeof corners;
/**
 * Keys keep the order in which they are written above, so new corners also join a page's shapes in
 * this order.
 */
const all = Object.keys(corners) as Corner[];

/**
 * Writes both masters, making those that are missing, and then brings the existing notes pages in
 * line with the notes master. Slides without notes are passed over; their page takes its corners
 * from the master when it is made.
 */
export function setPageFooters(scope: EditScope, footers: PageFooters): void {
  const { builder } = scope;
  const lang = deckLanguage(builder);
  const date = footers.date?.text ?? '';
  const stock = { lang, date, ...notesSize(builder) };
  const notes = ensureNotesMaster(builder, { lang, date });
  editPart(scope, notes, root => writeMaster(root, defaultNotesMasterXml(stock), footers, lang));
  const handouts = ensureHandoutMaster(builder, { lang, date });
  editPart(scope, handouts, root => writeMaster(root, defaultHandoutMasterXml(stock), footers, lang));
  // Has to be read after the edit above, as the flags and paragraphs that go to the pages come
  // from this tree.
  const master = parseElement(scope.text(notes));
  for (const slide of builder.getSlidePartPaths()) {
    const page = linkedPart(scope.parts, slide, 'notesSlide');
    if (page !== undefined) editPart(scope, page, root => copyCorners(master, root, lang));
  }
}

/** Gives a notes page what its master has in the corners: its number alone where nobody has chosen anything. */
export function copyCorners(master: LosslessNode, page: LosslessNode, lang: string): void {
  // Without flags only the number shows. Once they are there, a corner is on unless its flag turns
  // it off, so ftr="0" alone leaves the other three showing.
  const flags = first(master, 'hf');
  const isShown = (corner: Corner) => (flags ? !isOff(flags, corner) : corner === 'sldNum');
  const tree = opened(shapeTree(page));
  for (const corner of all) {
    const [model, own] = [cornerOf(master, corner), cornerOf(page, corner)];
    if (!model || !isShown(corner)) {
      // A corner that the master itself lacks goes from the page too, whatever its flag says.
      if (own) tree.children = tree.children.filter(each => each !== own);
      continue;
    }
    // A corner that the page already has stays with its place and formatting; only its paragraphs
    // are replaced.
    const shape = own ?? newCorner(page, corner, model, lang);
    if (!own) tree.children.push(shape);
    setParagraphs(shape, elements(first(model, 'txBody') ?? create('p:txBody'), 'p'), lang);
  }
}

const isOff = (flags: LosslessNode, corner: Corner) =>
  ['0', 'false'].includes(attribute(flags, corner) ?? '');

/**
 * A corner that is turned off keeps its shape and old text on the master and only gets a flag of
 * 0. Those that are on get no flag, since a missing one reads as shown. The element is written
 * even when it has no flags, because without it copyCorners would show the number alone.
 */
function writeMaster(root: LosslessNode, stock: string, footers: PageFooters, lang: string): void {
  const shown: Readonly<Record<Corner, LosslessNode | undefined>> = {
    sldNum: footers.number ? paragraph(lang, '‹#›', 'slidenum') : undefined,
    hdr: footers.header === undefined ? undefined : paragraph(lang, footers.header),
    ftr: footers.footer === undefined ? undefined : paragraph(lang, footers.footer),
    dt: footers.date && paragraph(footers.date.lang ?? lang, footers.date.text, footers.date.field),
  };
  const flags = create('p:hf');
  for (const corner of all) {
    const content = shown[corner];
    if (!content) {
      setAttribute(flags, corner, '0');
      continue;
    }
    const shape = cornerOf(root, corner) ?? restored(root, corner, stock);
    if (shape) setParagraphs(shape, [content], lang);
  }
  setChild(root, flags);
}

/** The corner of a new master, in one that lost it. */
function restored(root: LosslessNode, corner: Corner, stock: string): LosslessNode | undefined {
  const shape = cornerOf(parseElement(stock), corner);
  if (!shape) return undefined;
  // In a stock notes master that lost its footer the highest id left is 7, so the new one gets id
  // 8 and the name ends in 7.
  const id = freeId(root);
  setAttribute(identityOf(shape), 'id', String(id));
  setAttribute(identityOf(shape), 'name', `${corners[corner]} ${id - 1}`);
  // A placeholder without an index counts as 0. The stock index stays if it is free, as 4 is after
  // the footer was lost; otherwise the new one is one above the highest in use.
  const taken = walk(root, 'ph').map(each => Number(attribute(each, 'idx') ?? 0));
  const place = placeholderOf(shape)!;
  const index = attribute(place, 'idx');
  if (index !== undefined && taken.includes(Number(index)))
    setAttribute(place, 'idx', String(Math.max(...taken) + 1));
  opened(shapeTree(root)).children.push(shape);
  return shape;
}

/**
 * Type, index and size are taken from the master's placeholder, so that the two match. A header
 * usually has no index, and then none is written.
 */
function newCorner(page: LosslessNode, corner: Corner, model: LosslessNode, lang: string): LosslessNode {
  const id = freeId(page);
  const place = placeholderOf(model);
  const index = attribute(place, 'idx');
  const slot = { type: corner, ...(index !== undefined && { index: Number(index) }) };
  const shape = newPlaceholder(String(id), `${corners[corner]} ${id - 1}`, slot, lang);
  const size = attribute(place, 'sz');
  if (size !== undefined) setAttribute(placeholderOf(shape)!, 'sz', size);
  return shape;
}

function setParagraphs(shape: LosslessNode, paragraphs: readonly LosslessNode[], lang: string): void {
  if (!first(shape, 'txBody')) setChild(shape, emptyTextBody(lang));
  const body = opened(first(shape, 'txBody')!);
  const others = body.children.filter(
    each => typeof each === 'string' || !elements(body, 'p').includes(each),
  );
  // What isn't a paragraph, such as the body's properties and list styles, stays in front. The
  // clone is needed because the same master paragraphs go to every notes page, which would
  // otherwise share their nodes.
  body.children = [...others, ...structuredClone(paragraphs)];
}

function paragraph(lang: string, text: string, field?: string): LosslessNode {
  const end = create('a:endParaRPr', { lang });
  if (text === '') return create('a:p', {}, [end]);
  const run = field === undefined ? create('a:r') : newField(field);
  // Text goes into the tree as markup, so it is escaped first. Any content that a new field came
  // with is replaced.
  opened(run).children = [create('a:rPr', { lang }), create('a:t', {}, [escapeText(text)])];
  return create('a:p', {}, [run, end]);
}

const shapeTree = (root: LosslessNode) => first(first(root, 'cSld')!, 'spTree')!;

const cornerOf = (root: LosslessNode, corner: Corner) =>
  elements(shapeTree(root), 'sp').find(shape => attribute(placeholderOf(shape), 'type') === corner);

/**
 * One above the highest id, never a gap: 1, 2 and 5 give 6. Ids that aren't numbers count as 0,
 * and the result is at least 2, which leaves 1 to the shape tree itself.
 */
const freeId = (root: LosslessNode) =>
  Math.max(1, ...walk(root, 'cNvPr').map(each => Number(attribute(each, 'id')) || 0)) + 1;
