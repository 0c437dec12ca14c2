// Edits of stored parts within a step: what isn't changed stays as it is written.
import type { LosslessNode } from '#core/lossless/node.ts';
import { forgetTree } from '#core/package/stored-trees.ts';
import { DamagedPartError } from '#core/part/errors.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

/** Changes a part's tree; `change` tells whether it did. Nothing happens when there is no such part. */
export function editPart(step: WorkbookStep, part: string, change: (root: LosslessNode) => boolean): void {
  const parts = new WorkbookParts(step.book.package);
  if (parts.has(part) && change(sound(part, () => parts.root(part)))) takeOver(step, parts);
}

/** What is read of a part that is about to be changed. */
function sound<T>(part: string, read: () => T): T {
  try {
    return read();
  } catch (error) {
    throw error instanceof MalformedXmlError ? new DamagedPartError(part) : error;
  }
}

/**
 * Changes what a worksheet's part says around its rows; `change` tells whether it did. The rows in the part stay those of
 * the file: cells are changed one by one, and the next save writes them.
 */
export function editSheetMarkup(
  step: WorkbookStep,
  ref: SheetRef,
  change: (root: LosslessNode) => boolean,
): void {
  const { part } = step.sheet(ref);
  const source = step.book.package;
  const bytes = source.has(part) ? source.partPeekBytes(part) : undefined;
  const markup = sound(part, () => sheetMarkup(bytes));
  if (change(markup.root)) step.replacePart(part, markup.written([markup.rows]));
}

/** Changes, adds and removes parts, with their types and the links between them. */
export function changeParts<T>(step: WorkbookStep, change: (parts: WorkbookParts) => T): T {
  const parts = new WorkbookParts(step.book.package);
  const result = change(parts);
  takeOver(step, parts);
  return result;
}

/** Undo keeps the earlier versions of many parts: their bytes are enough for that. */
function takeOver(step: WorkbookStep, parts: WorkbookParts): void {
  const { package: source } = step.book;
  for (const [name, version] of parts.changes()) {
    const earlier = source.partVersion(name);
    step.replacePart(name, version);
    if (earlier) forgetTree(earlier);
  }
}
