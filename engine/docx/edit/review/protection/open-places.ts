// Guards what a protected document doesn't leave to everybody: marked ranges are open, and in forms also controls and
// whole sections. An edit is judged by what it did, so that none gets past by another road.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { commentMark } from '#docx/edit/comments/comment-anchors.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { OrderedSelection } from '#docx/edit/document/positions.ts';
import { controlsAt } from '#docx/edit/forms/controls.ts';
import { fieldAlone } from '#docx/edit/forms/divide-field.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { isOfComments, othersStay, withoutComments } from './comments-only.ts';
import { type Protection, protectedError, protectionOf } from './protection.ts';

/** Parts to which text that may be edited adds what it needs: looks, lists, pictures, names. */
const GROWING = /^\[Content_Types\]\.xml$|\.rels$|\/(?:styles|numbering|fontTable|people)\.xml$/;
const STORY = /^(?:document|hdr|ftr|footnotes|endnotes)$/;

/** Fails for an edit that the protection of the document before it forbids. `author` is who made it. */
export function refuseForbidden(
  before: WordDocumentModel,
  after: WordDocumentModel,
  isTracked: boolean,
  author?: string,
): void {
  const protection = protectionOf(before);
  if (!protection || before === after) return;
  const isAllowed =
    protection === 'trackedChanges'
      ? isTracked && protectionOf(after) === protection
      : onlyOpenPlacesDiffer(before.package, after.package, protection, author);
  if (!isAllowed) throw protectedError();
}

const hasNoOpenPlace = remembered((model: WordDocumentModel): boolean => {
  const parts = new Set([model.part, ...storiesOf(model).map(({ part }) => part)]);
  return [...parts].every(part => walkShared(storedTree(model.package, part), 'permStart').length === 0);
});

/** Whether its protection leaves nothing but comments to anybody: no other edit is worth a question first. */
export function isClosed(model: WordDocumentModel): boolean {
  if (!/^(?:readOnly|comments)$/.test(protectionOf(model) ?? '')) return false;
  return hasNoOpenPlace(model);
}

/**
 * Whether a selection may take any look and content. In a form that is so in sections that aren't part of it, and in
 * controls for any text; its other fields take only what is typed or pasted.
 */
export function isFreeText(document: WordEditingDocument, { start, end }: OrderedSelection): boolean {
  if (protectionOf(document.model) !== 'forms') return true;
  const places = [start, end].map(place => ({ place, path: document.pathOf(place.paragraph) }));
  if (
    places.every(({ path: [, body, block] }) => hasLocalName(body!, 'body') && openBlocks(body!).has(block!))
  )
    return true;
  const [first, last] = places.map(({ place }) => controlsAt(document, place));
  const around = last!.findIndex(({ control }) => first!.some(each => each.control === control));
  return (
    around >= 0 &&
    last![around]!.info.kind === 'richText' &&
    last!.slice(around).every(({ info }) => !info.contentLocked)
  );
}

const openBlocks = remembered(blocksOfOpenSections);

/** Whether nothing else differs between two versions of a document. */
function onlyOpenPlacesDiffer(
  before: OfficePackage,
  after: OfficePackage,
  protection: Protection,
  author: string | undefined,
): boolean {
  const names = new Set([...before.partNames(), ...after.partNames()]);
  return [...names].every(part => {
    if (before.partVersion(part) === after.partVersion(part) || !before.has(part)) return true;
    if (!after.has(part)) return false;
    if (GROWING.test(part)) return holdsAll(storedTree(before, part), storedTree(after, part));
    if (!part.endsWith('.xml')) return false;
    const [one, other] = [first(storedTree(before, part))!, first(storedTree(after, part))!];
    if (protection === 'comments' && isOfComments(one)) return othersStay(one, other, author);
    const read = protection === 'comments' ? withoutComments : serialize;
    return STORY.test(localName(one)) && sameTokens(closed(one, protection), closed(other, protection), read);
  });
}

function holdsAll(before: LosslessNode, after: LosslessNode): boolean {
  const left = new Set(elements(first(after)!).map(serialize));
  return elements(first(before)!).every(each => left.has(serialize(each)));
}

/** An element that is closed as a whole, or a tag around open places. */
type Token = LosslessNode | string;

/** `read` gives what counts of an element. */
const sameTokens = (
  a: readonly Token[],
  b: readonly Token[],
  read: (element: LosslessNode) => string,
): boolean => a.length === b.length && a.every((each, at) => sameToken(each, b[at]!, read));

const sameToken = (a: Token, b: Token, read: (element: LosslessNode) => string): boolean =>
  a === b || (typeof a !== 'string' && typeof b !== 'string' && read(a) === read(b));

/** Everything of a story's part that must stay as it is. */
function closed(root: LosslessNode, protection: Protection): readonly Token[] {
  const tokens: Token[] = [];
  /** The ranges for everybody that have begun and not ended. */
  const open = new Set<string>();
  const isForm = protection === 'forms';
  const marks = ['permStart', 'permEnd', ...(isForm ? ['sdt', 'formProt', 'ffData'] : [])];
  /** The fields that have begun and not ended; of a form's, what `open` calls their results. */
  const fields: (string | undefined)[] = [];
  const holdsMarks = (node: LosslessNode) =>
    [...marks, ...(fields.length > 0 ? ['fldChar'] : [])].some(name => walkShared(node, name).length > 0);

  const visitAll = (node: LosslessNode) => {
    const free = isForm && localName(node) === 'body' ? blocksOfOpenSections(node) : undefined;
    for (const each of elements(node)) if (!free?.has(each)) visit(each);
  };
  const visit = (node: LosslessNode) => {
    const name = localName(node);
    if (protection === 'comments' && commentMark(node)) return;
    if (name === 'permStart' || name === 'permEnd') {
      const id = attribute(node, 'id') ?? '';
      if (name === 'permEnd') open.delete(id);
      else if (attribute(node, 'edGrp') === 'everyone') open.add(id);
      tokens.push(`${name} ${id}`);
    } else if (isForm && name === 'sdt') visitControl(node);
    // With a second paragraph, a field stands around them instead of in one.
    else if (isForm && name === 'p' && fieldAlone(node)) visitControl(fieldAlone(node)!);
    else if (isForm && name === 'r') visitRun(node);
    else if (isForm && name === 'proofErr') return;
    else if (!holdsMarks(node)) {
      if (open.size === 0) tokens.push(node);
    } else {
      // Paragraphs may run together and part within an open range, so their tags count only outside.
      if (open.size === 0) tokens.push(`<${name}>`);
      visitAll(node);
      if (open.size === 0) tokens.push(`</${name}>`);
    }
  };
  // What is typed into a field may part the runs around it, so each counts by what it holds.
  const visitRun = (run: LosslessNode) => {
    const look = first(run, 'rPr');
    for (const part of elements(run)) {
      if (part === look) continue;
      const mark = localName(part) === 'fldChar' ? attribute(part, 'fldCharType') : undefined;
      if (mark === 'end') open.delete(fields.pop() ?? '');
      if (open.size === 0) tokens.push((look ? serialize(look) : '') + withoutValue(part));
      if (mark === 'begin') {
        const data = first(part, 'ffData');
        const isCalculated = attribute(first(first(data, 'textInput'), 'type'), 'val') === 'calculated';
        const result = isFillable(data) || isCalculated ? `field ${fields.length}` : undefined;
        fields.push(result);
        // The formula's own result stands in the code.
        if (result && isCalculated) open.add(result);
      }
      if (mark === 'separate' && fields.at(-1)) open.add(fields.at(-1)!);
    }
  };
  const visitControl = (control: LosslessNode) => {
    const properties = first(control, 'sdtPr');
    const lock = attribute(first(properties, 'lock'), 'val') ?? '';
    if (/^(?:sdtC|c)ontentLocked$/.test(lock)) tokens.push(control);
    // Whether the control shows its prompt depends on what is in it.
    else if (properties)
      tokens.push(
        ...elements(properties)
          .filter(each => localName(each) !== 'showingPlcHdr')
          .map(withoutChoice),
      );
  };
  visitAll(root);
  return tokens;
}

/** A control notes in its properties what was chosen. */
function withoutChoice(property: LosslessNode): Token {
  if (!/^(?:date|dropDownList|comboBox|checkbox)$/.test(localName(property))) return property;
  const tag = property.open
    .replace(/\s[\w:]*(?:fullDate|lastValue)\s*=\s*(?:"[^"]*"|'[^']*')/g, '')
    .replace(/\/?>$/, '');
  const said = elements(property).filter(each => localName(each) !== 'checked');
  return tag + said.map(serialize).join('');
}

const isFillable = (data: LosslessNode | undefined) => {
  const enabled = first(data, 'enabled');
  return enabled !== undefined && !/^(?:0|false|off)$/i.test(attribute(enabled, 'val') ?? '');
};

/** Of a form field that may be filled, everything but what was ticked or chosen. */
function withoutValue(part: LosslessNode): string {
  const data = first(part, 'ffData');
  if (!data || !isFillable(data)) return serialize(part);
  const said = elements(data).flatMap(each =>
    /^(?:checkBox|ddList)$/.test(localName(each))
      ? elements(each).filter(own => !/^(?:checked|result)$/.test(localName(own)))
      : [each],
  );
  return said.map(serialize).join('');
}

/** A section says at its end whether it is part of the form. */
function blocksOfOpenSections(body: LosslessNode): ReadonlySet<LosslessNode> {
  const open = new Set<LosslessNode>();
  let section: LosslessNode[] = [];
  for (const block of elements(body)) {
    const isEnd = localName(block) === 'sectPr';
    const properties = isEnd ? block : first(first(block, 'pPr'), 'sectPr');
    if (!isEnd) section.push(block);
    if (!properties) continue;
    const protects = first(properties, 'formProt');
    if (protects && /^(?:0|false|off)$/i.test(attribute(protects, 'val') ?? ''))
      for (const each of section) open.add(each);
    section = [];
  }
  return open;
}
