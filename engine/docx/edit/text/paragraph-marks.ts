// Paragraphs that an edit writes anew: each takes its tag and properties from one that was there.
import { attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { InlineItem } from './inline-items.ts';
import { revisionElement, setMarkRevision } from './mark-revisions.ts';
import { rebuildInline, renumberRevisions } from './rebuild-inline.ts';
import type { RevisionContext, TrackingStamp } from './revision-context.ts';
import { plainProperties } from './typed-format.ts';

/** A paragraph of the result: its content, and what becomes of its mark. */
export interface NewParagraph {
  readonly items: readonly InlineItem[];
  /** The paragraph whose properties it has. */
  readonly paragraph: LosslessNode;
  /** The edit adds this mark. */
  readonly fresh?: boolean;
  readonly revision?: 'ins' | 'del';
  /** The section that ends with it, where `paragraph` is another one's. */
  readonly section?: LosslessNode;
  /** The paragraph that it ends with, where `paragraph` is another one: what was tracked of its mark goes on. */
  readonly end?: LosslessNode;
}

/** Writes the paragraphs of one edit: the first that is made of a paragraph stays it, others get ids of their own. */
export class ParagraphWriter {
  readonly #context: RevisionContext;
  readonly #track: TrackingStamp | undefined;
  readonly #built = new Set<LosslessNode>();
  readonly #written = new Set<LosslessNode>();

  constructor(context: RevisionContext, track: TrackingStamp | undefined) {
    this.#context = context;
    this.#track = track;
  }

  write({ items, paragraph: source, fresh, revision, section, end }: NewParagraph): LosslessNode {
    const { prefix, nextId } = this.#context;
    const isFirst = !this.#built.has(source);
    this.#built.add(source);
    const properties = first(source, 'pPr');
    const copy = opened({
      name: source.name,
      open: source.open,
      close: source.close,
      children: properties ? [cloneTree(properties)] : [],
    });
    const own = first(copy, 'pPr');
    if (!isFirst) renewIds(copy, this.#context);
    if (own && !isFirst) renumberRevisions(own, nextId);
    if (own) keepSection(own, fresh ? undefined : section);
    else if (section && !fresh) opened(ensure(copy, `${prefix}:pPr`)).children.push(cloneTree(section));
    if (own && fresh) setMarkRevision(this.#context, own);
    if (end) keepRecords(copy, end, prefix);
    if (revision && this.#track)
      setMarkRevision(this.#context, ensure(copy, `${prefix}:pPr`), revision, this.#track);
    rebuildInline(copy, items, nextId, this.#written);
    if (isFirst && serialize(copy) !== serialize(source)) renewTextId(copy, this.#context);
    return copy;
  }
}

const RECORDS = ['ins', 'del', 'moveFrom', 'moveTo'];

/** The paragraph's end came or went in the same tracked changes as another one's. */
function keepRecords(paragraph: LosslessNode, end: LosslessNode, prefix: string): void {
  const recordsOf = (node: LosslessNode) => {
    const mark = first(first(node, 'pPr'), 'rPr');
    return mark ? elements(mark).filter(each => anyLocalName(each, RECORDS)) : [];
  };
  const [own, kept] = [recordsOf(paragraph), recordsOf(end)];
  if (own.length === 0 && kept.length === 0) return;
  const properties = ensure(paragraph, `${prefix}:pPr`);
  const mark = opened(ensure(properties, `${prefix}:rPr`));
  const look = mark.children.filter(each => !own.includes(each as LosslessNode));
  mark.children = [...kept.map(cloneTree), ...look];
  if (first(mark) === undefined) remove(properties, mark);
}

function keepSection(properties: LosslessNode, section: LosslessNode | undefined): void {
  const old = first(properties, 'sectPr');
  if (old && section && serialize(old) === serialize(section)) return;
  if (old) remove(properties, old);
  if (!section) return;
  const at = properties.children.findIndex(
    each => typeof each !== 'string' && hasLocalName(each, 'pPrChange'),
  );
  properties.children.splice(at < 0 ? properties.children.length : at, 0, cloneTree(section));
}

function renewIds(paragraph: LosslessNode, context: RevisionContext): void {
  const name = attributeName(paragraph, 'paraId');
  if (name) setAttribute(paragraph, name, context.newParaId());
  renewTextId(paragraph, context);
}

function renewTextId(paragraph: LosslessNode, { newParaId }: RevisionContext): void {
  const name = attributeName(paragraph, 'textId');
  if (name) setAttribute(paragraph, name, newParaId());
}

/** Notes how another paragraph was set whose deleted text stands in this new one: whoever wants it back has it so. */
export function rememberSettings(
  context: RevisionContext,
  paragraph: LosslessNode,
  other: LosslessNode,
  track: TrackingStamp,
): void {
  const changeOf = (node: LosslessNode) => first(first(node, 'pPr'), 'pPrChange');
  const settingsIn = (properties: LosslessNode | undefined) =>
    properties
      ? elements(properties).filter(each => !anyLocalName(each, ['rPr', 'sectPr', 'pPrChange']))
      : [];
  const copied = changeOf(paragraph);
  if (copied) remove(first(paragraph, 'pPr')!, copied);
  const own = settingsIn(first(paragraph, 'pPr'));
  const earlier = settingsIn(first(changeOf(other) ?? other, 'pPr'));
  if (own.map(serialize).join('') === earlier.map(serialize).join('')) return;
  const record = opened(revisionElement(context, 'pPrChange', track));
  record.children.push(create(`${context.prefix}:pPr`, {}, earlier.map(cloneTree)));
  opened(ensure(paragraph, `${context.prefix}:pPr`)).children.push(record);
}

/** When a paragraph is split beside its text, the empty half goes on in the look of the text at the break. */
export function carryLook(
  half: LosslessNode,
  other: LosslessNode,
  prefix: string,
  side: 'first' | 'last',
): void {
  // Deleted text has left it as it was.
  if (textRuns(half).length > 0 || walk(half, 'delText').length > 0) return;
  const look = lookAtEnd(other, side);
  if (look === undefined) return;
  const properties = opened(ensure(half, `${prefix}:pPr`));
  const mark = first(properties, 'rPr');
  if (mark && elements(mark).some(each => !anyLocalName(each, RECORDS))) return;
  if (mark) mark.children.push(...look.children);
  else ensure(properties, `${prefix}:rPr`).children = look.children;
  opened(first(properties, 'rPr')!);
}

/** The properties of a paragraph's first or last text, as an empty one beside it takes them on. */
export function lookAtEnd(paragraph: LosslessNode, side: 'first' | 'last'): LosslessNode | undefined {
  const runs = textRuns(paragraph);
  const run = side === 'first' ? runs[0] : runs.at(-1);
  return plainProperties(
    first(run, 'rPr'),
    property => hasLocalName(property, 'rStyle') && /"(?:PlaceholderText|Hyperlink)"/.test(property.open),
  );
}

/** The runs of a paragraph that hold text, in order; those of equations and check boxes aren't text. */
export function textRuns(node: LosslessNode): LosslessNode[] {
  return elements(node).flatMap(each => {
    if (/^(?:oMath|oMathPara|pPr)$/.test(localName(each))) return [];
    if (!hasLocalName(each, 'r')) return isCheckBox(each) ? [] : textRuns(each);
    return elements(each).some(part => anyLocalName(part, ['t', 'tab', 'br'])) ? [each] : [];
  });
}

const isCheckBox = (node: LosslessNode) => first(first(node, 'sdtPr'), 'checkbox') !== undefined;

/** A paragraph with nothing in it and no properties. */
export const emptyParagraph = (prefix: string): LosslessNode => create(`${prefix}:p`);
