// After a calculation, shapes that show the text of a cell show what it says now.
import { remembered } from '#core/lists/remembered.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { keptText, linkedText, linkOf, writeLinkedText } from './text-links.ts';

interface KeptLink {
  readonly link: string;
  readonly text: string;
}

function linksIn({ package: source }: Workbook, part: string): readonly KeptLink[] {
  const version = source.partVersion(part);
  return version ? linksOf(version, source, part) : [];
}

/** Read once for each version of a drawing; most have no link, which their bytes tell. */
const linksOf = remembered((_version: object, source: OfficePackage, part: string): readonly KeptLink[] => {
  if (!/\btextlink="[^"]/.test(new TextDecoder().decode(source.partPeek(part)))) return [];
  // A damaged drawing stays as it is, whatever its cells say.
  source.xml(part);
  if (source.damagedParts().includes(source.partName(part))) return [];
  return linkedShapes(new StagedParts(source), part).map(shape => ({
    link: linkOf(shape),
    text: keptText(shape),
  }));
});

const linkedShapes = (parts: StagedParts, part: string, writes = false) =>
  walk(first(writes ? parts.write(part) : parts.read(part))!, 'sp').filter(
    shape => linkOf(shape).trim() !== '',
  );

/** Call it within a step, once results are there. */
export function refreshTextLinks(step: WorkbookStep, locale?: string): void {
  for (const sheet of step.book.sheets) {
    const source = step.book.package;
    const part = source.has(sheet.part) ? source.related(sheet.part, 'drawing') : undefined;
    if (part && source.has(part)) refreshDrawing(step, sheet, part, locale);
  }
}

function refreshDrawing(step: WorkbookStep, sheet: Sheet, part: string, locale: string | undefined): void {
  const textOf = (link: string) => linkedText(step.book, sheet, link, locale);
  const isStale = ({ link, text }: KeptLink) => ![undefined, text].includes(textOf(link));
  if (!linksIn(step.book, part).some(isStale)) return;
  changeParts(step, parts => {
    for (const shape of linkedShapes(parts, part, true)) {
      const text = textOf(linkOf(shape));
      if (text !== undefined && text !== keptText(shape)) writeLinkedText(shape, text);
    }
  });
}
