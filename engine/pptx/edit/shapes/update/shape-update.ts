// What can be changed of a slide's shape: the look that all drawn objects have, the ends of connectors, and a fill that
// shows the slide's background.

import type { Check } from '#core/checks/value-checks.ts';
import { optionalBoolean } from '#core/checks/value-checks.ts';
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { clearFill } from '#pptx/edit/shapes/clear-formatting.ts';
import { writeFormatWithin } from '#shapes/format/divided-change.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { paintProperties } from '#shapes/format/object-parts.ts';
import * as format from '#shapes/format/write-format.ts';

/** The end of a connector: a shape's id, and which of its connection sites. */
export interface ConnectorConnection {
  readonly shapeId: string;
  readonly site: number;
}

/** Changes of a shape's look. A missing field stays as it is; null goes back to what the shape inherits. */
export interface ShapeFormat extends FormatChange {
  readonly useBackgroundFill?: boolean;
  readonly connectorStart?: ConnectorConnection | null;
  readonly connectorEnd?: ConnectorConnection | null;
}

/** What writers need beside the shape. */
export interface ShapeWriting extends format.FormatWriting {
  /** The real id of a shape that an operation names. */
  readonly shapeId: (id: string) => string;
}

/** Connections may name shapes that the batch makes, so they are checked with those at hand. */
function checkedLater(): void {}

/** The checks of a shape's fields by name. */
export const formatChecks: Readonly<Record<keyof ShapeFormat, Check>> = {
  ...format.formatChecks,
  useBackgroundFill: optionalBoolean,
  connectorStart: checkedLater,
  connectorEnd: checkedLater,
};

const fills = ['fill', 'image', 'styleRefs'] as const;

/** Writes what a change says about a shape's look; all that a group holds takes over its fill, line and effects. */
export function changeFormat(shape: LosslessNode, change: ShapeFormat, writing: ShapeWriting): void {
  writeFormatWithin(shape, change, writing);
  // Whoever gives a shape a fill sees that, and no longer the background.
  if (fills.some(field => change[field] !== undefined))
    for (const each of [shape, ...walk(shape, 'sp')]) removeAttribute(each, 'useBgFill');
  writeOwn(shape, change, writing);
}

/** The same for a new shape: a group keeps its fill for those members that ask for it. */
export function writeFormat(shape: LosslessNode, change: ShapeFormat, writing: ShapeWriting): void {
  format.writeFormat(shape, change, writing);
  writeOwn(shape, change, writing);
}

function writeOwn(shape: LosslessNode, change: ShapeFormat, writing: ShapeWriting): void {
  if (change.useBackgroundFill !== undefined) writeBackgroundFill(shape, change.useBackgroundFill);
  writeConnection(shape, 'stCxn', change.connectorStart, writing);
  writeConnection(shape, 'endCxn', change.connectorEnd, writing);
}

function writeBackgroundFill(shape: LosslessNode, on: boolean): void {
  if (localName(shape) !== 'sp') return;
  if (on) {
    setAttribute(shape, 'useBgFill', '1');
    clearFill(paintProperties(shape));
  } else removeAttribute(shape, 'useBgFill');
}

function writeConnection(
  shape: LosslessNode,
  name: string,
  end: ConnectorConnection | null | undefined,
  { shapeId }: ShapeWriting,
): void {
  if (end === undefined) return;
  const wrapper = first(shape, 'nvCxnSpPr');
  if (wrapper === undefined) throw new Error('Only connectors are attached to shapes');
  const properties = ensure(wrapper, 'p:cNvCxnSpPr');
  if (end === null) removeChildren(properties, name);
  else setChild(properties, create(`a:${name}`, { id: shapeId(end.shapeId), idx: end.site }));
}
