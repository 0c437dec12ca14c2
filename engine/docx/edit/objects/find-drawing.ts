// A drawing by the id under which pages and the editor know it, with the elements that edits write.

import { attribute, attributeName, removeAttribute } from '#core/lossless/attributes.ts';
import { elements, first, parentOf, walk, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { OlderShape } from '#docx/edit/objects/older/older-names.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type GroupMember, groupMembers, isGroup } from './groups/members.ts';
import { isRenewable, isRenewableFrom, renewShape } from './older/renewed-shape.ts';

/** Where a drawing is kept: its paragraph in the open story, and its id there. */
export interface DrawingPlace {
  readonly paragraph: number;
  /** `<part>#drawing:<number>`, or what `drawingPlace` makes of an id that says less. */
  readonly id: string;
  /** One shape or picture of a group, by its number from back to front. */
  readonly member?: number;
}

/** The elements of one drawing that are there. Those of a group's member are its own, but for `position`. */
export interface Drawing {
  readonly drawing: LosslessNode;
  /** What puts it into the line, or beside the text. */
  readonly position: LosslessNode;
  /** `pic:pic`, `wps:wsp`, `wpg:wgp` or a frame's content. */
  readonly content: LosslessNode | undefined;
  /** Its fill, line and transform. */
  readonly properties: LosslessNode | undefined;
  /** Its version for older programs. */
  readonly vml: LosslessNode | undefined;
  /** The run, alternate content and other elements around it, from the paragraph's child inwards. */
  readonly around: readonly LosslessNode[];
  readonly member?: GroupMember;
}

/** The drawings that a paragraph holds itself, and not in a text box. */
export function* drawingsIn(node: LosslessNode, around: readonly LosslessNode[] = []): Generator<Drawing> {
  for (const each of elements(node)) {
    if (hasLocalName(each, 'drawing')) {
      const position = first(each, 'anchor') ?? first(each, 'inline');
      const content = first(first(first(position, 'graphic'), 'graphicData'));
      if (!position) continue;
      const properties = first(content, 'spPr') ?? first(content, 'grpSpPr');
      yield { drawing: each, position, content, properties, vml: fallbackOf(around), around };
    } else if (!/^(?:txbxContent|Fallback|pPr|rPr)$/.test(localName(each)))
      yield* drawingsIn(each, [...around, each]);
  }
}

function fallbackOf(around: readonly LosslessNode[]): LosslessNode | undefined {
  const alternate = around.findLast(each => hasLocalName(each, 'AlternateContent'));
  const picture = alternate && walk(first(alternate, 'Fallback') ?? alternate, 'pict')[0];
  return picture && shapesOf(picture).find(each => localName(each) !== 'shapetype');
}

const shapesOf = (picture: LosslessNode) => elements(picture).filter(each => each.name.startsWith('v:'));

/**
 * The place of what pages call by this id. Drawings that share a number, and shapes that are stored in the older markup
 * alone, are counted within their paragraph.
 */
export function drawingPlace(
  { tree, paragraphs }: WordEditingDocument,
  paragraph: number,
  id: string,
  member?: number,
): DrawingPlace | undefined {
  const { node } = paragraphs[paragraph]!;
  const place = (own: string): DrawingPlace => ({
    paragraph,
    id: own,
    ...(member !== undefined && { member }),
  });
  const [, markup, picture, shape] = /#(vml|object):(\d+)\.(\d+)/.exec(id) ?? [];
  if (markup !== undefined) {
    const kind = markup === 'vml' ? 'pict' : 'object';
    const at = olderPictures(node, kind).indexOf(walkShared(tree, kind)[Number(picture)]!);
    return at < 0 ? undefined : place(`#${kind}@${at}.${shape}`);
  }
  const [, number, occurrence] = /#drawing:(\d+)~(\d+)$/.exec(id) ?? [];
  if (number === undefined) return place(id);
  const named = walkShared(tree, 'drawing').filter(
    each => attribute(first(first(each, 'anchor') ?? first(each, 'inline'), 'docPr'), 'id') === number,
  );
  const sought = named[Number(occurrence) - 1];
  const at = [...drawingsIn(node)].findIndex(({ drawing }) => drawing === sought);
  return at < 0 ? undefined : place(`#drawing@${at}`);
}

/** The older pictures, or embedded objects, that a paragraph holds itself, and not in a text box. */
export const olderPictures = (node: LosslessNode, kind: string): readonly LosslessNode[] =>
  elements(node).flatMap(each => [
    ...(hasLocalName(each, kind) ? [each] : []),
    ...(hasLocalName(each, 'txbxContent') ? [] : olderPictures(each, kind)),
  ]);

interface CountedPlace {
  readonly kind: 'drawing' | 'object' | 'pict';
  readonly at: number;
  readonly shape: number;
}

/** What a counted place says: which drawing, older picture or embedded object of its paragraph is meant. */
export function placeInParagraph(id: string): CountedPlace | undefined {
  const [, kind, at, shape] = /#(drawing|object|pict)@(\d+)(?:\.(\d+))?/.exec(id) ?? [];
  return kind === undefined
    ? undefined
    : { kind: kind as CountedPlace['kind'], at: Number(at), shape: Number(shape ?? 0) };
}

/** Nothing when the paragraph doesn't hold it any more. */
export function findDrawing(
  paragraph: LosslessNode,
  { id, member }: Pick<DrawingPlace, 'id' | 'member'>,
): Drawing | undefined {
  const number = /#drawing:(\d+)/.exec(id)?.[1];
  const counted = placeInParagraph(id);
  const drawings = [...drawingsIn(paragraph)];
  const older =
    counted && counted.kind !== 'drawing' ? olderPictures(paragraph, counted.kind)[counted.at] : undefined;
  const drawing = counted
    ? older
      ? drawings.find(({ around }) => isOlderVersion(older, around))
      : drawings[counted.kind === 'drawing' ? counted.at : -1]
    : drawings.find(({ position }) => attribute(first(position, 'docPr'), 'id') === number);
  return member === undefined || !drawing ? drawing : memberOf(drawing, member);
}

/** Whether the picture only stands for a drawing in older programs: the first change beyond its markup makes it that. */
function isOlderVersion(picture: LosslessNode, around: readonly LosslessNode[]): boolean {
  const fallback = first(
    around.findLast(each => hasLocalName(each, 'AlternateContent')),
    'Fallback',
  );
  return fallback !== undefined && elements(fallback).includes(picture);
}

function memberOf(drawing: Drawing, number: number): Drawing | undefined {
  const { content, vml } = drawing;
  const found = isGroup(content) ? groupMembers({ group: content, vml })[number] : undefined;
  return (
    found && {
      ...drawing,
      content: found.node,
      properties: first(found.node, 'spPr'),
      vml: found.vml,
      member: found,
    }
  );
}

/** The shapes and pictures of a grouped drawing, back to front; none of any other. */
export function membersOf(drawing: Drawing): readonly Drawing[] {
  const { content, vml, member } = drawing;
  if (member || !isGroup(content)) return [];
  return groupMembers({ group: content, vml }).flatMap((_, at) => memberOf(drawing, at) ?? []);
}

/** A picture or shape that is stored in the older markup alone, as that of an embedded object always is. */
export function findOlderShape(
  paragraph: LosslessNode,
  { id }: Pick<DrawingPlace, 'id'>,
): OlderShape | undefined {
  const place = placeInParagraph(id);
  const picture =
    place && place.kind !== 'drawing' ? olderPictures(paragraph, place.kind)[place.at] : undefined;
  const shape = picture && elements(picture)[place!.shape];
  const isVersion = [...drawingsIn(paragraph)].some(
    ({ around }) => picture && isOlderVersion(picture, around),
  );
  return shape && !isVersion ? { picture, shape } : undefined;
}

/** Whether the older markup alone has the shape, and can't be exchanged for the newer one. */
export function staysOlder(document: WordEditingDocument, place: DrawingPlace): boolean {
  const node = document.paragraph(place.paragraph)?.node;
  const older = node && findOlderShape(node, place);
  return older !== undefined && renewableModels(document, place).length === 0;
}

/** The drawing at a place, written in the newer markup if it isn't yet. Fails for what that markup has no place for. */
export function newerDrawing(edit: WordEdit, place: DrawingPlace): Drawing | undefined {
  const paragraph = edit.paragraph(place.paragraph);
  const older = findOlderShape(paragraph, place);
  if (older) {
    const models = renewableModels(edit.document, place);
    const holder = models.length > 0 ? parentOf(paragraph, older.picture) : undefined;
    if (!holder) throw new UserFacingError(tr('This can’t be done with a drawing in the older format.'));
    renewShape(edit, holder, older, models);
  }
  return findDrawing(paragraph, place);
}

/** How pages have a shape that the older markup alone has, where it can be written anew; of a group the first member. */
export const renewableModel = (document: WordEditingDocument, place: DrawingPlace) =>
  renewableModels(document, place)[0];

/** The same of all members of a group, back to front. */
function renewableModels(document: WordEditingDocument, place: DrawingPlace) {
  const node = document.paragraph(place.paragraph)?.node;
  const older = node && findOlderShape(node, place);
  if (!older || !isRenewable(older)) return [];
  const { images, textBoxes } = document.model;
  const { id: address } = document.paragraph(place.paragraph)!;
  const numberOf = (model: DrawingImage | DrawingTextBox) =>
    ('paragraphs' in model ? model.groupMember : model.groupOrder) ?? 0;
  const found = [...textBoxes, ...images]
    .filter(
      ({ anchorParagraph, source: { objectId } }) =>
        anchorParagraph.address === address &&
        objectId !== undefined &&
        drawingPlace(document, place.paragraph, objectId)?.id === place.id,
    )
    .sort((one, other) => numberOf(one) - numberOf(other));
  // What pages don't show of a group would be lost.
  return isRenewableFrom(older, found.length) ? found : [];
}

/**
 * Changes one drawing; nothing happens when it isn't there. `older` does the same to a shape that is stored in the
 * older markup alone; where it can't, and says so by `false`, the shape is written anew.
 */
export const drawingCommand =
  (
    place: DrawingPlace,
    change: (drawing: Drawing, edit: WordEdit) => void,
    older?: (shape: OlderShape, edit: WordEdit) => unknown,
  ): WordCommand =>
  edit => {
    const paragraph = edit.document.paragraph(place.paragraph)?.node;
    if (!paragraph) return undefined;
    if (findOlderShape(paragraph, place)) {
      const found = findOlderShape(edit.paragraph(place.paragraph), place)!;
      let isDone = older !== undefined;
      keepingOlderTrue([found.shape], () => {
        isDone = older !== undefined && older(found, edit) !== false;
      });
      const drawing = isDone ? undefined : newerDrawing(edit, place);
      if (drawing) change(drawing, edit);
    } else if (findDrawing(paragraph, place)) {
      const drawing = findDrawing(edit.paragraph(place.paragraph), place)!;
      const versions = [drawing.vml, ...(drawing.member?.levels.map(each => each.vml) ?? [])];
      const before = serialize(drawing.drawing);
      keepingOlderTrue(versions, () => change(drawing, edit));
      if (serialize(drawing.drawing) !== before) for (const shape of versions) if (shape) dropCopies(shape);
    }
    return undefined;
  };

/** The older markup may carry a copy in the newer one, which wins over it: a change of the markup makes that stale. */
function keepingOlderTrue(shapes: readonly (LosslessNode | undefined)[], change: () => void): void {
  const before = shapes.map(shape => shape && serialize(shape));
  change();
  for (const [at, shape] of shapes.entries()) {
    const copy = shape && attributeName(shape, 'gfxdata');
    if (copy !== undefined && serialize(shape!) !== before[at]) removeAttribute(shape!, copy);
  }
}

function dropCopies(shape: LosslessNode): void {
  const copy = attributeName(shape, 'gfxdata');
  if (copy !== undefined) removeAttribute(shape, copy);
  for (const each of elements(shape)) dropCopies(each);
}

export const isFloating = ({ position }: Drawing): boolean => hasLocalName(position, 'anchor');

/** The transform of the drawing's own frame, or that of the member that is meant. */
export const frameTransform = ({ properties }: Drawing): LosslessNode | undefined =>
  first(properties, 'xfrm');
