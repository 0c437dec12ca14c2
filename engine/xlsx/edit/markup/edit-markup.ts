// Edits of stored parts within a step: what isn't changed stays as it is written.
import type { OfficePackage } from '#core/package/office-package.ts';
import { DamagedPartError } from '#core/part/errors.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import type { RawDocument, RawElement } from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
import { sheetMarkup } from '#xlsx/raw-xml/sheet-markup.ts';
import { serializeRawXml } from '#xlsx/raw-xml/write.ts';

/** Changes a part's tree; `change` tells whether it did. Nothing happens when there is no such part. */
export function editPart(step: WorkbookStep, part: string, change: (root: RawElement) => boolean): void {
  const source = step.book.package;
  if (!source.has(part)) return;
  const document = soundPart(source, part);
  if (change(document.root)) step.replacePart(part, new TextEncoder().encode(serializeRawXml(document)));
}

function soundPart(source: OfficePackage, part: string): RawDocument {
  try {
    return parseRawXml(source.partPeek(part));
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
  change: (root: RawElement) => boolean,
): void {
  const { part } = step.sheet(ref);
  const source = step.book.package;
  const markup = sheetMarkup(source.has(part) ? source.partPeekBytes(part) : undefined);
  if (change(markup.root)) step.replacePart(part, markup.written([markup.rows]));
}

/** Changes, adds and removes parts, with their types and the links between them. */
export function changeParts<T>(step: WorkbookStep, change: (parts: WorkbookParts) => T): T {
  const parts = new WorkbookParts(step.book.package);
  const result = change(parts);
  for (const [name, version] of parts.changes()) step.replacePart(name, version);
  return result;
}
