// What can be changed of a shape, field by field: how each is checked and written.
import {
  booleanOrNull,
  type Check,
  nonNegativeOrNull,
  optional,
  optionalBoolean,
  optionalString,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { OuterShadow, PresetShadow, Reflection } from '#drawing/model/effects.ts';
import { ensureChild, removeChildren, setChild } from '#drawing/write/children.ts';
import { type EffectsChange, writeEffects } from '#drawing/write/effects.ts';
import { fillElement, relativeRect } from '#drawing/write/fill.ts';
import { dropHiddenFill, hideFill, hideLine, type StyleSource } from '#drawing/write/hidden-paint.ts';
import { type OutlineChange, outlineElement } from '#drawing/write/outline.ts';
import * as paint from '#pptx/edit/checks/shapes/paint.ts';
import type { FillWithPicture } from '#pptx/edit/pictures/register-picture.ts';
import { type BodyChange, bodyChecks, writeBodyProperties } from '#pptx/edit/text/body-properties.ts';
import type { TextPart } from '#pptx/edit/text/runs/run-values.ts';
import { writeAdjustments, writePaths, writePreset } from './geometry.ts';
import { objectLocks, writeDecorative, writeHidden, writeIdentityText, writeLocks } from './identity.ts';
import { type ShapeStyleRefs, writeStyleRefs } from './style-refs.ts';

/** The end of a connector: a shape's id, and which of its connection sites. */
export interface ConnectorConnection {
  readonly shapeId: string;
  readonly site: number;
}

/** Changes of a shape's look. A missing field stays as it is; null goes back to what the shape inherits. */
export interface ShapeFormat extends BodyChange {
  readonly name?: string;
  readonly altText?: string | null;
  readonly altTextTitle?: string | null;
  readonly decorative?: boolean;
  readonly hidden?: boolean;
  readonly locked?: boolean;
  readonly aspectRatioLocked?: boolean | null;
  readonly autoShapeType?: string;
  readonly geometryPaths?: readonly string[] | null;
  readonly shapeAdjustments?: Readonly<Record<string, number>> | null;
  readonly fill?: FillWithPicture | null;
  readonly useBackgroundFill?: boolean;
  readonly outline?: OutlineChange | null;
  readonly shadow?: OuterShadow | null;
  readonly innerShadow?: EffectsChange['innerShadow'];
  readonly presetShadow?: PresetShadow | null;
  readonly glow?: EffectsChange['glow'];
  readonly reflection?: Reflection | null;
  readonly softEdgeRadiusPt?: number | null;
  readonly styleRefs?: ShapeStyleRefs | null;
  readonly imageCrop?: {
    readonly left: number;
    readonly top: number;
    readonly right: number;
    readonly bottom: number;
  } | null;
  readonly connectorStart?: ConnectorConnection | null;
  readonly connectorEnd?: ConnectorConnection | null;
}

/** What writers need beside the shape. */
export interface ShapeWriting {
  readonly part: TextPart;
  /** The real id of a shape that an operation names. */
  readonly shapeId: (id: string) => string;
  /** The format scheme of the theme, from which a styled shape takes its look. */
  readonly formatScheme: () => LosslessNode | undefined;
}

interface FieldWriter<Value> {
  readonly check: Check;
  readonly write: (shape: LosslessNode, value: Value, writing: ShapeWriting) => void;
}

function field<Value>(check: Check, write: FieldWriter<Value>['write']): FieldWriter<Value> {
  return { check, write };
}

/** The properties that paint a shape; a frame has none. */
function paintProperties(shape: LosslessNode): LosslessNode {
  const name = localName(shape);
  const holder = name === 'grpSp' ? 'grpSpPr' : 'spPr';
  const found = first(shape, holder);
  if (found !== undefined) return found;
  if (name === 'graphicFrame') throw new Error('A table or chart has no fill, line or effects of its own');
  return ensureChild(shape, `p:${holder}`);
}

const effect = <Key extends keyof EffectsChange>(key: Key, check: Check): FieldWriter<EffectsChange[Key]> =>
  field(check, (shape, value) => {
    // An empty list keeps the shape's style from giving the effect back.
    const keepEmpty = first(shape, 'style') !== undefined;
    writeEffects(paintProperties(shape), { [key]: value }, { keepEmpty });
  });

const styleSource = (shape: LosslessNode, scheme: () => LosslessNode | undefined): StyleSource => {
  const style = first(shape, 'style');
  return { style, scheme: style && scheme() };
};

const identityText = (name: string) => (shape: LosslessNode, value: string | null) =>
  writeIdentityText(shape, name, value);

const connectorEnd = (name: string) =>
  field<ConnectorConnection | null>(checkedLater, (shape, end, { shapeId }) => {
    const wrapper = first(shape, 'nvCxnSpPr');
    if (wrapper === undefined) throw new Error('Only connectors are attached to shapes');
    const properties = ensureChild(wrapper, 'p:cNvCxnSpPr');
    if (end === null) removeChildren(properties, name);
    else setChild(properties, create(`a:${name}`, { id: shapeId(end.shapeId), idx: end.site }));
  });

/** Connections may name shapes that the batch makes, so they are checked with those at hand. */
function checkedLater(): void {}

const pictureCrop = field<NonNullable<ShapeFormat['imageCrop']> | null>(paint.imageCrop, (shape, crop) => {
  const fill = first(shape, 'blipFill') ?? first(first(shape, 'spPr'), 'blipFill');
  if (fill === undefined) throw new Error('The shape shows no picture that could be cropped');
  const isNothing = crop === null || Object.values(crop).every(side => side === 0);
  if (isNothing) removeChildren(fill, 'srcRect');
  else setChild(fill, relativeRect('a:srcRect', crop));
});

/** All fields but those of the text body, in the order in which they are written. */
const writers: {
  readonly [Key in Exclude<keyof ShapeFormat, keyof BodyChange>]-?: FieldWriter<NonNullable<
    ShapeFormat[Key]
  > | null>;
} = {
  name: field(optionalString, identityText('name')),
  altText: field(stringOrNull, identityText('descr')),
  altTextTitle: field(stringOrNull, identityText('title')),
  decorative: field(optionalBoolean, (shape, on) => writeDecorative(shape, on === true)),
  hidden: field(optionalBoolean, (shape, on) => writeHidden(shape, on === true)),
  locked: field(optionalBoolean, (shape, on) => writeLocks(shape, objectLocks(shape, on === true))),
  aspectRatioLocked: field(booleanOrNull, (shape, on) => writeLocks(shape, { noChangeAspect: on === true })),
  styleRefs: field(paint.styleRefs, (shape, refs) => writeStyleRefs(shape, refs)),
  autoShapeType: field(optional(requireString), (shape, preset) =>
    writePreset(paintProperties(shape), preset ?? 'rect'),
  ),
  geometryPaths: field(paint.geometryPaths, (shape, paths) => writePaths(paintProperties(shape), paths)),
  shapeAdjustments: field(paint.adjustments, (shape, values) =>
    writeAdjustments(paintProperties(shape), values),
  ),
  fill: field(paint.fill, (shape, fill, { part, formatScheme }) => {
    const properties = paintProperties(shape);
    if (fill?.type === 'none') {
      hideFill(properties, styleSource(shape, formatScheme));
      return;
    }
    if (fill === null) removeChildren(properties, 'solidFill');
    else setChild(properties, fillElement(fill, part.picture));
    dropHiddenFill(properties);
  }),
  useBackgroundFill: field(optionalBoolean, (shape, on) => {
    if (localName(shape) !== 'sp') return;
    if (!on) return removeAttribute(shape, 'useBgFill');
    setAttribute(shape, 'useBgFill', '1');
    removeChildren(paintProperties(shape), 'solidFill');
  }),
  outline: field(paint.outline, (shape, outline, { formatScheme }) => {
    const properties = paintProperties(shape);
    if (outline?.none) hideLine(properties, styleSource(shape, formatScheme));
    else if (outline === null) removeChildren(properties, 'ln');
    else setChild(properties, outlineElement(outline, first(properties, 'ln')));
  }),
  shadow: effect('shadow', paint.outerShadow),
  innerShadow: effect('innerShadow', paint.innerShadow),
  presetShadow: effect('presetShadow', paint.presetShadow),
  glow: effect('glow', paint.glow),
  reflection: effect('reflection', paint.reflection),
  softEdgeRadiusPt: effect('softEdgeRadiusPt', nonNegativeOrNull),
  imageCrop: pictureCrop,
  connectorStart: connectorEnd('stCxn'),
  connectorEnd: connectorEnd('endCxn'),
};

/** The checks of a shape's fields by name. */
export const formatChecks: Readonly<Record<keyof ShapeFormat, Check>> = {
  ...bodyChecks,
  ...(Object.fromEntries(Object.entries(writers).map(([key, { check }]) => [key, check])) as Record<
    keyof typeof writers,
    Check
  >),
};

/** Writes what a change says about a shape's look. */
export function writeFormat(shape: LosslessNode, change: ShapeFormat, writing: ShapeWriting): void {
  for (const [key, { write }] of Object.entries(writers)) {
    const value = change[key as keyof typeof writers];
    if (value !== undefined) (write as FieldWriter<unknown>['write'])(shape, value, writing);
  }
  if (Object.keys(bodyChecks).every(key => change[key as keyof BodyChange] === undefined)) return;
  const body = first(shape, 'txBody');
  if (body !== undefined) writeBodyProperties(ensureChild(body, 'a:bodyPr'), change);
}
