// How new shapes look: by the theme's colors and styles, or as one that a person made the model for all others.
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type DrawingPlace, findDrawing } from '#docx/edit/objects/find-drawing.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { LineEnd } from '#drawing/model/paint.ts';
import { ensureTheme } from '#drawing/theme/theme-part.ts';
import {
  applyObjectDefault,
  type DefaultKind,
  defaultKindOf,
  setObjectDefault,
} from '#shapes/format/object-defaults.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

export interface NewShape {
  /** A preset such as `rect`, `ellipse` or `line`; a text box has none. */
  readonly preset?: string;
  /** What its form is called; its number comes behind it. */
  readonly label?: string;
  /** Of a line. */
  readonly arrows?: { readonly headEnd?: LineEnd; readonly tailEnd?: LineEnd };
  /** In points. */
  readonly width: number;
  readonly height: number;
  /** From the text column and the top of the caret's paragraph. */
  readonly x?: number;
  readonly y?: number;
  /** A line leads to the left, or up. */
  readonly flipsH?: boolean;
  readonly flipsV?: boolean;
  /** Of a text box that looks like the text around it: what it holds. It grows with that. */
  readonly caption?: LosslessNode;
  /** Text stands above and below it only, or goes on behind it. */
  readonly wrap?: 'topAndBottom' | 'none';
}

/** What follows the properties of a new shape's form, and what follows all of its properties. */
export interface NewLook {
  readonly paint: string;
  readonly style: string;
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
  return { paint: '', style: shapeStyle };
}

/** Gives a new object the look that a person chose for all of its kind. */
export function applyChosenLook(edit: WordEdit, content: LosslessNode): void {
  const theme = themeOf(edit);
  if (theme) applyObjectDefault(first(edit.parts.read(theme)), content);
}

/** What new objects a drawing can be the model for; nothing for pictures and groups. */
export function defaultKindAt(document: WordEditingDocument, place: DrawingPlace): DefaultKind | undefined {
  const content = modelOf(document, place);
  return content && defaultKindOf(content);
}

function modelOf(document: WordEditingDocument, place: DrawingPlace): LosslessNode | undefined {
  const paragraph = document.paragraph(place.paragraph)?.node;
  return paragraph && findDrawing(paragraph, place)?.content;
}

/** New objects of its kind look as this one from now on, in this document. */
export const setDefaultLook =
  (place: DrawingPlace): WordCommand =>
  edit => {
    const content = modelOf(edit.document, place);
    const kind = content && defaultKindOf(content);
    if (!kind) throw new UserFacingError(tr('This object can’t be the model for new shapes.'));
    const theme = ensureTheme(edit.parts, edit.document.model.part);
    setObjectDefault(first(edit.parts.write(theme))!, content, kind);
    return undefined;
  };
