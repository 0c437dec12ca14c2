// Turns paragraphs into lists, and mirrors their direction.

import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first, isBlank } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';

export type ParagraphList =
  | { readonly kind: 'bullet'; readonly char: string; readonly font?: string }
  | { readonly kind: 'number'; readonly scheme: string; readonly startAt?: number | null };

/** First and last paragraph, both included, counted from 0. */
export type ParagraphRange = readonly [first: number, last: number];

/** Makes paragraphs a list; null makes them plain. */
export function applyParagraphList(
  scope: EditScope,
  part: string,
  id: string,
  range: ParagraphRange,
  list: ParagraphList | null,
): void {
  editParagraphs(scope, part, id, range, (paragraph, shape) =>
    setParagraphList(paragraph, list, placeholderOf(shape) !== undefined),
  );
}

/** Has paragraphs run from right to left, or from left to right. */
export function applyParagraphDirection(
  scope: EditScope,
  part: string,
  id: string,
  range: ParagraphRange,
  rtl: boolean,
): void {
  editParagraphs(scope, part, id, range, paragraph => setParagraphDirection(paragraph, rtl));
}

function editParagraphs(
  scope: EditScope,
  part: string,
  id: string,
  [from, to]: ParagraphRange,
  edit: (paragraph: LosslessNode, shape: LosslessNode) => void,
): void {
  editShape(scope, part, id, shape => {
    const body = first(shape, 'txBody');
    if (body === undefined) throw new Error(`Text shape not found: ${id}`);
    const paragraphs = elements(body, 'p');
    if (from < 0 || to < from || to >= paragraphs.length) {
      throw new Error(`Paragraph range ${from}..${to} is outside the shape's text`);
    }
    for (const paragraph of paragraphs.slice(from, to + 1)) edit(paragraph, shape);
  });
}

/** Numbers that take more room than most. */
const wideScheme = /^(?:roman|.*(?:Db|Bd|Mn|Chs|Cht|Jpn|Korean|Wd))/;

/** Left margin and first line, in EMU, as presentations set them for a list; missing ones stay as they are. */
function listIndent(list: ParagraphList | null, isPlaceholder: boolean): { marL?: number; indent?: number } {
  if (list === null) return {};
  if (isPlaceholder) return list.kind === 'number' ? { marL: 514_350, indent: -514_350 } : {};
  if (list.kind === 'bullet') return { indent: -285_750 };
  return wideScheme.test(list.scheme) ? { marL: 57_150, indent: -400_050 } : { indent: -342_900 };
}

/** Gives one paragraph a bullet or number, or none. */
function setParagraphList(paragraph: LosslessNode, list: ParagraphList | null, isPlaceholder: boolean): void {
  const properties = ensure(opened(paragraph), 'a:pPr');
  for (const [name, value] of Object.entries(listIndent(list, isPlaceholder)))
    setAttribute(properties, name, String(value));
  removeChildren(properties, 'buFont');
  if (list === null) setChild(properties, create('a:buNone'));
  else if (list.kind === 'bullet') {
    if (list.font) setChild(properties, create('a:buFont', { typeface: list.font }));
    setChild(properties, create('a:buChar', { char: list.char }));
  } else {
    const number = create('a:buAutoNum', { type: list.scheme });
    if (list.startAt != null && list.startAt !== 1) setAttribute(number, 'startAt', String(list.startAt));
    setChild(properties, number);
  }
}

/** Turns one paragraph's direction; left and right change places with it. */
function setParagraphDirection(paragraph: LosslessNode, rtl: boolean): void {
  const stored = first(paragraph, 'pPr');
  const isRtl = ['1', 'true'].includes(attribute(stored, 'rtl') ?? '');
  if (isRtl === rtl) return;
  const properties = ensure(opened(paragraph), 'a:pPr');
  const align = attribute(properties, 'algn') ?? 'l';
  if (align === 'l') setAttribute(properties, 'algn', 'r');
  else if (align === 'r' && rtl) setAttribute(properties, 'algn', 'l');
  else if (align === 'r') removeAttribute(properties, 'algn');
  if (rtl) setAttribute(properties, 'rtl', '1');
  else removeAttribute(properties, 'rtl');
  if (isBlank(properties)) removeChildren(paragraph, 'pPr');
}
