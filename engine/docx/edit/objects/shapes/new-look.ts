// How new shapes look: by the theme's colors and styles, or as one that a person made the model of all others.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type DrawingPlace, findDrawing } from '#docx/edit/objects/find-drawing.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { LineEnd } from '#drawing/model/paint.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { NewShape } from './new-shape.ts';

/** What follows the properties of a new shape's form, and what follows all of its properties. */
export interface NewLook {
  readonly paint: string;
  readonly style: string;
  /** How text stands in it, where a person said so. */
  readonly body?: string;
}

const reference = (name: string, index: string | number, color: string, shade = '') =>
  `<a:${name} idx="${index}"><a:schemeClr val="${color}">${shade}</a:schemeClr></a:${name}>`;

const styled = (line: string, fill: number, letters: string) =>
  `<wps:style>${line}${reference('fillRef', fill, 'accent1')}${reference('effectRef', 0, 'accent1')}${reference('fontRef', 'minor', letters)}</wps:style>`;

const shapeStyle = styled(reference('lnRef', 2, 'accent1', '<a:shade val="50000"/>'), 1, 'lt1');
const lineStyle = styled(reference('lnRef', 1, 'accent1'), 0, 'tx1');

function themeOf({ document, parts }: WordEdit): string | undefined {
  const part = document.package.related(document.model.part, 'theme');
  return part !== undefined && parts.has(part) ? part : undefined;
}

export const isLine = (preset: string | undefined): boolean =>
  preset === 'line' || /Connector/.test(preset ?? '');

const solid = (color: string) => `<a:solidFill>${color}</a:solidFill>`;
const rgb = (digits: string) => solid(`<a:srgbClr val="${digits}"/>`);
const stroke = (width: number | undefined, inside: string) =>
  `<a:ln${width === undefined ? '' : ` w="${width}"`}>${inside}</a:ln>`;

/** How a shape, a line or (without a preset) a text box looks. A document without a theme has no colors of its own. */
export function newLook(
  edit: WordEdit,
  { preset, arrows = {} }: Pick<NewShape, 'preset' | 'arrows'>,
): NewLook {
  const end = (name: string, { type }: LineEnd) => `<a:${name} type="${type}"/>`;
  const ends =
    (arrows.headEnd ? end('headEnd', arrows.headEnd) : '') +
    (arrows.tailEnd ? end('tailEnd', arrows.tailEnd) : '');
  if (preset === undefined)
    return { paint: rgb('FFFFFF') + stroke(6350, solid('<a:prstClr val="black"/>')), style: '' };
  const theme = themeOf(edit);
  if (isLine(preset))
    return theme
      ? { paint: ends && stroke(undefined, ends), style: lineStyle }
      : { paint: stroke(12700, rgb('2F528F') + ends), style: '' };
  if (!theme) return { paint: rgb('4472C4') + stroke(12700, rgb('2F528F')), style: '' };
  const definition = first(first(first(edit.parts.read(theme)), 'objectDefaults'), 'spDef');
  const properties = first(definition, 'spPr');
  if (!properties) return { paint: '', style: shapeStyle };
  const inside = (holder: LosslessNode | undefined) =>
    elements(holder ?? create('none'))
      .map(serialize)
      .join('');
  const style = inside(first(definition, 'style'));
  const text = first(definition, 'bodyPr');
  const says = text && (text.children.length > 0 || attributeEntries(text).length > 0);
  return {
    paint: inside(properties),
    style: style && `<wps:style>${style}</wps:style>`,
    ...(says && { body: serialize(renamedTo(text, 'wps:bodyPr')) }),
  };
}

/** Lines, pictures and plain text boxes aren't what new shapes are like. */
export function canBeDefaultShape(document: WordEditingDocument, place: DrawingPlace): boolean {
  const content = modelOf(document, place);
  return content !== undefined && attribute(first(content, 'cNvSpPr'), 'txBox') !== '1';
}

function modelOf(document: WordEditingDocument, place: DrawingPlace): LosslessNode | undefined {
  const paragraph = document.paragraph(place.paragraph)?.node;
  const content = paragraph && findDrawing(paragraph, place)?.content;
  return content && localName(content) === 'wsp' ? content : undefined;
}

const renamedTo = ({ name, open, close, children }: LosslessNode, other: string): LosslessNode => ({
  name: other,
  open: `<${other}${open.slice(1 + name.length)}`,
  close: close && `</${other}>`,
  children,
});

/** New shapes look as this one from now on, in this document. */
export const setDefaultShape =
  (place: DrawingPlace): WordCommand =>
  edit => {
    const theme = themeOf(edit);
    const content = modelOf(edit.document, place);
    if (!theme || !content) throw new UserFacingError(tr('This object can’t be the model for new shapes.'));
    const look = elements(first(content, 'spPr') ?? create('none')).filter(
      each => !/^(?:xfrm|prstGeom|custGeom|blipFill)$/.test(localName(each)),
    );
    const style = first(content, 'style');
    const text = first(content, 'bodyPr');
    const definition = create('a:spDef', {}, [
      create('a:spPr', {}, look.map(withoutExtensions)),
      text ? renamedTo(withoutExtensions(text), 'a:bodyPr') : create('a:bodyPr'),
      create('a:lstStyle'),
      ...(style ? [create('a:style', {}, elements(style).map(withoutExtensions))] : []),
    ]);
    const root = first(edit.parts.write(theme))!;
    const defaults = first(root, 'objectDefaults');
    if (defaults) setChild(defaults, definition);
    else setChild(root, create('a:objectDefaults', {}, [definition]));
    return undefined;
  };

/** Extensions rely on names that a theme doesn't declare. */
function withoutExtensions(node: LosslessNode): LosslessNode {
  const copy = cloneTree(node);
  const clean = (each: LosslessNode) => {
    each.children = elements(each).filter(child => localName(child) !== 'extLst');
    for (const child of elements(each)) clean(child);
  };
  if (elements(copy).length > 0) clean(copy);
  return copy;
}
