// Writes changes of a drawn object's look into its stored markup, whatever kind of document it stands in. Each field has
// its check and its writer here.

import { namedAs } from '#core/checks/file-names.ts';
import {
  all,
  booleanOrNull,
  type Check,
  nonNegativeOrNull,
  optional,
  optionalBoolean,
  optionalString,
  requireBoolean,
  requireNonNegative,
  requireNumber,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { PictureRecolor } from '#drawing/model/paint.ts';
import { type EffectsChange, writeEffects } from '#drawing/write/effects.ts';
import {
  blipElement,
  fillElement,
  type RegisterPicture,
  relativeRect,
  stretchElement,
  tileElement,
} from '#drawing/write/fill.ts';
import { dropHiddenFill, hideFill, hideLine, type StyleSource } from '#drawing/write/hidden-paint.ts';
import { outlineElement } from '#drawing/write/outline.ts';
import { writeRecolor } from '#drawing/write/recolor.ts';
import { writeThreeD } from '#drawing/write/three-d.ts';
import { coverBox } from './cover-box.ts';
import { keepOriginal, restoreOriginal } from './image-layer.ts';
import type { BodyChange, FillWithPicture, FormatChange, SizeAndTurn } from './object-format.ts';
import { bodyProperties, ownIdentity, paintProperties, pictureFill } from './object-parts.ts';
import * as paint from './paint-checks.ts';
import { writePictureRoom } from './picture-room.ts';
import { writeStyleRefs } from './style-refs.ts';
import { writeAdjustments, writePaths, writePreset } from './write-geometry.ts';
import {
  objectLocks,
  writeDecorative,
  writeHidden,
  writeIdentityText,
  writeLocks,
} from './write-identity.ts';
import { bodyChecks, writeBodyProperties } from './write-text-body.ts';

/** What writers need beside the object's element. */
export interface FormatWriting {
  /** Stores the pictures of fills with the part; without it a fill may only name those that the part has. */
  readonly picture?: RegisterPicture;
  /** The format scheme of the theme, from which a styled object takes its look. */
  readonly formatScheme?: () => LosslessNode | undefined;
  /** What carries the object's name and texts where it isn't the object itself. */
  readonly identity?: LosslessNode;
}

interface FieldWriter<Value> {
  readonly check: Check;
  readonly write: (object: LosslessNode, value: Value, writing: FormatWriting) => void;
}

function field<Value>(check: Check, write: FieldWriter<Value>['write']): FieldWriter<Value> {
  return { check, write };
}

const effect = <Key extends keyof EffectsChange>(key: Key, check: Check): FieldWriter<EffectsChange[Key]> =>
  field(check, (object, value) => {
    // An empty list keeps the object's style from giving the effect back.
    const keepEmpty = first(object, 'style') !== undefined;
    writeEffects(paintProperties(object), { [key]: value }, { keepEmpty });
  });

const recolor = <Key extends keyof PictureRecolor>(key: Key): FieldWriter<PictureRecolor[Key] | null> =>
  field(paint.recolor[key], (object, value) => {
    const blip = first(pictureFill(object), 'blip');
    // Where there is no picture, there is nothing to take back.
    if (!blip && value === null) return;
    if (!blip) throw new Error('The shape shows no picture that could be recolored');
    writeRecolor(blip, { [key]: value });
  });

const styleSource = (object: LosslessNode, { formatScheme }: FormatWriting): StyleSource => {
  const style = first(object, 'style');
  return { style, scheme: style && formatScheme?.() };
};

function onObject(fill: FillWithPicture, properties: LosslessNode): FillWithPicture {
  const extent = first(first(properties, 'xfrm'), 'ext');
  return coverBox(fill, Number(attribute(extent, 'cx')), Number(attribute(extent, 'cy')));
}

function identityIn(object: LosslessNode, { identity = ownIdentity(object) }: FormatWriting): LosslessNode {
  if (identity === undefined) throw new Error('Shape accessibility cNvPr is missing');
  return identity;
}

const identityText = (name: string) =>
  field<string | null>(name === 'name' ? optionalString : stringOrNull, (object, value, writing) =>
    writeIdentityText(identityIn(object, writing), name, value),
  );

/** All fields but those of the text body, in the order in which they are written. */
const writers: {
  readonly [Key in Exclude<
    keyof FormatChange,
    keyof BodyChange | keyof SizeAndTurn
  >]-?: FieldWriter<NonNullable<FormatChange[Key]> | null>;
} = {
  name: identityText('name'),
  altText: identityText('descr'),
  altTextTitle: identityText('title'),
  decorative: field(optionalBoolean, (object, on, writing) =>
    writeDecorative(identityIn(object, writing), on === true),
  ),
  hidden: field(optionalBoolean, (object, on, writing) =>
    writeHidden(identityIn(object, writing), on === true),
  ),
  locked: field(optionalBoolean, (object, on) => writeLocks(object, objectLocks(object, on === true))),
  aspectRatioLocked: field(booleanOrNull, (object, on) =>
    writeLocks(object, { noChangeAspect: on === true }),
  ),
  styleRefs: field(paint.styleRefs, (object, refs) => writeStyleRefs(object, refs)),
  autoShapeType: field(optional(all(requireString, namedAs('ShapeType'))), (object, preset) =>
    writePreset(paintProperties(object), preset ?? 'rect'),
  ),
  geometryPaths: field(paint.geometryPaths, (object, paths) => writePaths(paintProperties(object), paths)),
  shapeAdjustments: field(paint.adjustments, (object, values) =>
    writeAdjustments(paintProperties(object), values),
  ),
  fill: field(paint.fill, (object, fill, writing) => {
    const properties = paintProperties(object);
    if (fill?.type === 'none') {
      hideFill(properties, styleSource(object, writing));
      return;
    }
    if (fill === null) removeChildren(properties, 'solidFill');
    else setChild(properties, fillElement(onObject(fill, properties), writing.picture));
    dropHiddenFill(properties);
  }),
  outline: field(paint.outline, (object, outline, writing) => {
    const properties = paintProperties(object);
    if (hasLocalName(properties, 'grpSpPr')) throw new Error('A group has no line of its own');
    if (outline?.none) hideLine(properties, styleSource(object, writing));
    else if (outline === null) removeChildren(properties, 'ln');
    else setChild(properties, outlineElement(outline, first(properties, 'ln')));
  }),
  shadow: effect('shadow', paint.outerShadow),
  innerShadow: effect('innerShadow', paint.innerShadow),
  presetShadow: effect('presetShadow', paint.presetShadow),
  glow: effect('glow', paint.glow),
  reflection: effect('reflection', paint.reflection),
  softEdgeRadiusPt: effect('softEdgeRadiusPt', nonNegativeOrNull),
  threeD: field(paint.threeD, (object, change) => writeThreeD(paintProperties(object), change)),
  textThreeD: field(paint.threeD, (object, change) => {
    const body = bodyProperties(object);
    if (!body) return;
    // Letters either have a body or lie flat whatever becomes of their shape.
    if (change && first(body, 'flatTx')) removeChildren(body, 'flatTx');
    writeThreeD(body, change);
  }),
  image: field(paint.image, (object, image, { picture }) => {
    const holder = pictureFill(object);
    const old = first(holder, 'blip');
    if (!holder || !old) throw new Error('The object shows no picture');
    if (!image || !picture) return;
    const blip = opened(blipElement(picture({ type: 'picture', ...image }).relationshipId));
    // Extensions hold other versions of the old picture.
    blip.children = old.children.filter(each => typeof each !== 'string' && !hasLocalName(each, 'extLst'));
    if (image.keepsOriginal) keepOriginal(blip, old);
    setChild(holder, blip);
  }),
  imageTile: field(paint.pictureTile, (object, tile) => {
    const fill = pictureFill(object);
    if (fill) setChild(fill, tile ? tileElement(tile) : stretchElement());
  }),
  originalImage: field(optionalBoolean, object => {
    const blip = first(pictureFill(object), 'blip');
    if (blip) restoreOriginal(blip);
  }),
  imageOpacity: recolor('imageOpacity'),
  imageTransparentColor: recolor('imageTransparentColor'),
  imageRecolor: recolor('imageRecolor'),
  imageDuotone: recolor('imageDuotone'),
  imageGrayscale: recolor('imageGrayscale'),
  imageBiLevelThreshold: recolor('imageBiLevelThreshold'),
  imageLuminance: recolor('imageLuminance'),
  imageCrop: field(paint.imageCrop, (object, crop) => {
    const fill = pictureFill(object);
    if (fill === undefined) throw new Error('The shape shows no picture that could be cropped');
    // The crop counts from the frame, which the picture fills from now on.
    const stretch = first(fill, 'stretch');
    if (stretch && first(stretch, 'fillRect')) setChild(stretch, create('a:fillRect'));
    const isNothing = crop === null || Object.values(crop).every(side => side === 0);
    if (isNothing) removeChildren(fill, 'srcRect');
    else setChild(fill, relativeRect('a:srcRect', crop));
  }),
  pictureRoom: field(paint.pictureRoom, (object, room, writing) =>
    writePictureRoom(identityIn(object, writing), room),
  ),
};

const sizeChecks: Readonly<Record<keyof SizeAndTurn, Check>> = {
  widthPt: optional(requireNonNegative),
  heightPt: optional(requireNonNegative),
  rotation: optional(requireNumber),
  flipH: optional(requireBoolean),
  flipV: optional(requireBoolean),
};

/** The checks of all fields by name, for changes that come from outside. */
export const formatChecks: Readonly<Record<keyof FormatChange, Check>> = {
  ...bodyChecks,
  ...(Object.fromEntries(Object.entries(writers).map(([key, { check }]) => [key, check])) as Record<
    keyof typeof writers,
    Check
  >),
  ...sizeChecks,
};

/**
 * Writes a change into the element of a shape, picture, line or group (`p:sp`, `xdr:pic`, `wps:wsp` …). Its size and
 * turn are left to the document, which keeps them in a way of its own.
 */
export function writeFormat(object: LosslessNode, change: FormatChange, writing: FormatWriting = {}): void {
  for (const [key, { write }] of Object.entries(writers)) {
    const value = change[key as keyof typeof writers];
    if (value !== undefined) (write as FieldWriter<unknown>['write'])(object, value, writing);
  }
  if (Object.keys(bodyChecks).every(key => change[key as keyof BodyChange] === undefined)) return;
  const body = bodyProperties(object);
  if (body !== undefined) writeBodyProperties(body, change);
}
