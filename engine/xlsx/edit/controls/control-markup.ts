// The places of the file that tell of a control, as edits change them: the sheet's own list, its part of properties, the
// older drawing, and a hidden twin among the newer shapes, which some programs go by.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize, tagPrefix } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { ControlProperties, ControlType, FormControl } from '#xlsx/drawings/controls/form-control.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { lenientRoot } from '#xlsx/edit/older-shapes/older-drawing.ts';
import { shapeNumber } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { olderDrawingPart } from '#xlsx/read/note-shapes.ts';
import { attributesOf, elementsOf, writtenAttributes, writtenElements } from './stored-properties.ts';

type Change = (element: LosslessNode, id: string) => void;

/** How the sheet names these controls and objects of other programs: some are named twice, once for older programs. */
export const entriesOf = (root: LosslessNode, ids: ReadonlySet<string>): readonly LosslessNode[] =>
  ['control', 'oleObject']
    .flatMap(name => walk(root, name))
    .filter(each => ids.has(attribute(each, 'shapeId') ?? ''));

/** Changes how the sheet names them. */
export function changeEntries(
  step: WorkbookStep,
  ref: SheetRef,
  ids: ReadonlySet<string>,
  change: Change,
): void {
  editSheetMarkup(step, ref, root => {
    const entries = entriesOf(root, ids);
    for (const entry of entries) change(entry, attribute(entry, 'shapeId')!);
    return entries.length > 0;
  });
}

/** Changes the older shapes of controls. Where that drawing can't be read, the newer parts alone tell of the change. */
export function changeShapes(
  step: WorkbookStep,
  ref: SheetRef,
  ids: ReadonlySet<string>,
  change: Change,
): void {
  changeOlderRoot(step, ref, root => {
    const shapes = walk(root, 'shape').filter(shape => ids.has(shapeNumber(shape) ?? ''));
    for (const shape of shapes) change(shape, shapeNumber(shape)!);
    return shapes.length > 0;
  });
}

/** Changes the older drawing as a whole, as far as it can be read; `change` tells whether it did. */
export function changeOlderRoot(
  step: WorkbookStep,
  ref: SheetRef,
  change: (root: LosslessNode) => boolean,
): void {
  const { package: source } = step.book;
  const part = olderDrawingPart(source, step.sheet(ref).part);
  const root = part && readableRoot(new TextDecoder().decode(source.partPeek(part)));
  if (root && change(root)) step.replacePart(part, new TextEncoder().encode(serialize(root)));
}

function readableRoot(text: string): LosslessNode | undefined {
  try {
    return lenientRoot(text);
  } catch {
    return undefined;
  }
}

/** Changes the anchors of the controls' twins. */
export function changeTwins(
  step: WorkbookStep,
  ref: SheetRef,
  ids: ReadonlySet<string>,
  change: (anchor: LosslessNode, id: string, root: LosslessNode) => void,
): void {
  const { package: source } = step.book;
  const { part } = step.sheet(ref);
  const drawing = source.has(part) ? source.related(part, 'drawing') : undefined;
  if (!drawing) return;
  editPart(step, drawing, root => {
    const twins = elements(root).flatMap(holder => {
      const id = attribute(walk(holder, 'cNvPr')[0], 'id') ?? '';
      const isTwin = ids.has(id) && walk(holder, 'compatExt').length > 0;
      return isTwin ? [{ holder, id }] : [];
    });
    for (const { holder, id } of twins) change(holder, id, root);
    return twins.length > 0;
  });
}

/** Writes what a control is set to into both parts that tell it. */
export function writeProperties(
  step: WorkbookStep,
  ref: SheetRef,
  { shapeId, type, part }: Pick<FormControl, 'shapeId' | 'type' | 'part'>,
  properties: ControlProperties,
): void {
  editPart(step, part, root => {
    setAttributes(root, type, properties);
    return true;
  });
  changeShapes(step, ref, new Set([shapeId]), shape => {
    const data = first(shape, 'ClientData');
    if (data) setClientData(data, type, properties);
  });
}

/** What the control isn't set to any more goes; attributes that nobody knows here stay. */
export function setAttributes(root: LosslessNode, type: ControlType, properties: ControlProperties): void {
  const wanted = new Map(attributesOf(type, properties));
  for (const name of writtenAttributes) if (!wanted.has(name)) removeAttribute(root, name);
  for (const [name, value] of wanted) setAttribute(root, name, value);
}

/** New elements stand where the old ones stood. */
export function setClientData(data: LosslessNode, type: ControlType, properties: ControlProperties): void {
  const prefix = tagPrefix(data);
  const isWritten = (node: LosslessNode['children'][number]) =>
    typeof node !== 'string' && writtenElements.has(localName(node));
  const at = data.children.findIndex(isWritten);
  const made = elementsOf(type, properties).flatMap(([name, value]) =>
    value === undefined ? [] : [create(prefix + name, {}, value === '' ? [] : [escapeText(String(value))])],
  );
  const kept = data.children.filter(node => !isWritten(node));
  data.children = kept.toSpliced(at < 0 ? kept.length : at, 0, ...made);
}
