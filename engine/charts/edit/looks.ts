// Fill, line, effects, letters and place of a chart's elements.
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { writeValue } from '#charts/stored/values.ts';
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { changeCharacters } from '#drawing/write/characters.ts';
import type { RegisterPicture } from '#drawing/write/fill.ts';
import { writeFormat } from '#shapes/format/write-format.ts';
import { type ElementFont, type ElementLook, type ElementPlace, lookKeys } from './element-change.ts';

/** What the document around a chart does for its edits. */
export interface LookWriting {
  readonly picture?: RegisterPicture;
  /** The chart states how large its letters are: elements that come to it have the same. */
  readonly inheritsLetters?: boolean;
  /** How many times as large as on a page letters are. */
  readonly letterScale?: number;
}

export function writeLook(element: LosslessNode, change: ElementLook, writing: LookWriting): void {
  const stated = Object.fromEntries(
    lookKeys.flatMap(key => (change[key] === undefined ? [] : [[key, change[key]]])),
  );
  if (Object.keys(stated).length === 0) return;
  ensureChild(element, 'spPr');
  writeFormat(element, stated, writing);
}

const letters = (color: string) => color;

const writeCharacters = (properties: LosslessNode, font: ElementFont) =>
  changeCharacters(properties, font, { color: letters });

const emptyBody = (element: LosslessNode) =>
  create(sameNamespace(element, 'txPr'), {}, [
    create('a:bodyPr'),
    create('a:lstStyle'),
    create('a:p', {}, [create('a:pPr', {}, [create('a:defRPr')]), create('a:endParaRPr', { lang: 'en-US' })]),
  ]);

/** The bodies that say how an element's letters look: that of its own text, else one for the automatic text. */
export function textBodies(element: LosslessNode): readonly LosslessNode[] {
  const rich = first(first(element, 'tx'), 'rich');
  if (rich) return [rich];
  if (!first(element, 'txPr')) setChild(element, emptyBody(element));
  return [first(element, 'txPr')!];
}

export function writeFont(element: LosslessNode, font: ElementFont | undefined): void {
  if (font) for (const body of textBodies(element)) writeLetters(body, font);
}

/** Gives all texts of a chart the same letters, also those that have their own. */
export function writeAllFonts(root: LosslessNode, font: ElementFont | undefined): void {
  if (font) for (const body of allTextBodies(root)) writeLetters(body, font);
}

/** Those of the chart and of each text. The younger kinds have letters by their style where they say nothing of them. */
export function allTextBodies(root: LosslessNode): ReadonlySet<LosslessNode> {
  const styled = isNewerRoot(root) ? ['title', 'legend', 'axis', 'dataLabels'] : [];
  const owners = [root, ...styled.flatMap(name => walk(root, name))];
  return new Set([...owners.flatMap(textBodies), ...walk(root, 'txPr'), ...walk(root, 'rich')]);
}

/** `body` is that of a text. */
export function writeLetters(body: LosslessNode, font: ElementFont): void {
  for (const paragraph of elements(body, 'p')) {
    writeCharacters(ensure(ensure(paragraph, 'a:pPr'), 'a:defRPr'), font);
    for (const run of [...elements(paragraph, 'r'), ...elements(paragraph, 'fld')])
      writeCharacters(ensure(run, 'a:rPr'), font);
  }
}

export function writeRotation(element: LosslessNode, degrees: number | null | undefined): void {
  if (degrees === undefined) return;
  const [body] = textBodies(element);
  const properties = ensure(body!, 'a:bodyPr');
  if (degrees === null) removeAttribute(properties, 'rot');
  else setAttribute(properties, 'rot', String(Math.round(degrees * 60_000)));
  if (degrees !== null) setAttribute(properties, 'vert', 'horz');
}

/** Labels count from their automatic place, all others from the corner of the chart. */
export function writePlace(
  element: LosslessNode,
  place: ElementPlace | null | undefined,
  of: 'plot' | 'label' | 'other' = 'other',
): void {
  if (place === undefined) return;
  if (place === null) {
    setChild(element, create(sameNamespace(element, 'layout')));
    return;
  }
  const layout = ensureChild(element, 'layout');
  const manual = ensureChild(layout, 'manualLayout');
  if (of === 'plot') writeValue(manual, 'layoutTarget', 'inner');
  for (const [key, mode] of [
    ['x', 'xMode'],
    ['y', 'yMode'],
  ] as const) {
    if (place[key] === undefined) continue;
    writeValue(manual, mode, of === 'label' ? null : 'edge');
    writeValue(manual, key, rounded(place[key]));
  }
  for (const key of ['w', 'h'] as const) {
    if (place[key] === undefined) continue;
    removeChildren(manual, `${key}Mode`);
    writeValue(manual, key, rounded(place[key]));
  }
}

const rounded = (fraction: number) => Math.round(fraction * 1e6) / 1e6;
