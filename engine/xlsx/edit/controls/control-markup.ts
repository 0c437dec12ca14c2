// The places of the file that tell of a control, as edits change them: the sheet's own list, its part of properties, the
// older drawing, and a hidden twin among the newer shapes, which some programs go by.
import type { ControlProperties, ControlType, FormControl } from '#xlsx/drawings/controls/form-control.ts';
import { editPart, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { lenientRoot } from '#xlsx/edit/older-shapes/older-drawing.ts';
import { shapeNumber } from '#xlsx/edit/older-shapes/shape-numbers.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import {
  elementChildren,
  findDescendants,
  isElement,
  localName,
  type RawElement,
  rawChild,
  rawElement,
  setChildren,
} from '#xlsx/raw-xml/element.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
import { olderDrawingPart } from '#xlsx/read/note-shapes.ts';
import { attributesOf, elementsOf, writtenAttributes, writtenElements } from './stored-properties.ts';

type Change = (element: RawElement, id: string) => void;

/** Changes how the sheet names controls: some are named twice, once for older programs. */
export function changeEntries(
  step: WorkbookStep,
  ref: SheetRef,
  ids: ReadonlySet<string>,
  change: Change,
): void {
  editSheetMarkup(step, ref, root => {
    const entries = findDescendants(root, 'control').filter(({ attrs }) =>
      ids.has(attrs.get('shapeId') ?? ''),
    );
    for (const entry of entries) change(entry, entry.attrs.get('shapeId')!);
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
    const shapes = findDescendants(root, 'shape').filter(shape => ids.has(shapeNumber(shape) ?? ''));
    for (const shape of shapes) change(shape, shapeNumber(shape)!);
    return shapes.length > 0;
  });
}

/** Changes the older drawing as a whole, as far as it can be read; `change` tells whether it did. */
export function changeOlderRoot(
  step: WorkbookStep,
  ref: SheetRef,
  change: (root: RawElement) => boolean,
): void {
  const { package: source } = step.book;
  const part = olderDrawingPart(source, step.sheet(ref).part);
  const root = part && readableRoot(new TextDecoder().decode(source.partPeek(part)));
  if (root && change(root)) step.replacePart(part, new TextEncoder().encode(serializeRawElement(root)));
}

function readableRoot(text: string): RawElement | undefined {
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
  change: (anchor: RawElement, id: string, root: RawElement) => void,
): void {
  const { package: source } = step.book;
  const { part } = step.sheet(ref);
  const drawing = source.has(part) ? source.related(part, 'drawing') : undefined;
  if (!drawing) return;
  editPart(step, drawing, root => {
    const twins = elementChildren(root).flatMap(holder => {
      const id = findDescendants(holder, 'cNvPr')[0]?.attrs.get('id') ?? '';
      const isTwin = ids.has(id) && findDescendants(holder, 'compatExt').length > 0;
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
    const data = rawChild(shape, 'ClientData');
    if (data) setClientData(data, type, properties);
  });
}

/** Declarations first, then what is known, then all others in their order. */
export function setAttributes({ attrs }: RawElement, type: ControlType, properties: ControlProperties): void {
  const stored = [...attrs];
  attrs.clear();
  const isDeclared = (name: string) => name === 'xmlns' || name.startsWith('xmlns:');
  for (const [name, value] of stored) if (isDeclared(name)) attrs.set(name, value);
  for (const [name, value] of attributesOf(type, properties))
    if (value !== undefined) attrs.set(name, String(value));
  for (const [name, value] of stored)
    if (!isDeclared(name) && !writtenAttributes.has(name)) attrs.set(name, value);
}

/** New elements stand where the old ones stood. */
export function setClientData(data: RawElement, type: ControlType, properties: ControlProperties): void {
  const prefix = data.name.slice(0, data.name.indexOf(':') + 1);
  const isWritten = (node: RawElement['children'][number]) =>
    isElement(node) && writtenElements.has(localName(node.name));
  const at = data.children.findIndex(isWritten);
  const made = elementsOf(type, properties).flatMap(([name, value]) =>
    value === undefined ? [] : [rawElement(prefix + name, {}, value === '' ? [] : [String(value)])],
  );
  const kept = data.children.filter(node => !isWritten(node));
  setChildren(data, kept.toSpliced(at < 0 ? kept.length : at, 0, ...made));
}
