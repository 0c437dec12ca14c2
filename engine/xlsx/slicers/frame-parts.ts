// Slicers and timelines are stored alike: a list for each sheet names them, and a cache of the workbook says what each
// filters.
import { attr, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';

export type FrameKind = 'slicer' | 'timeline';

export interface StoredFrame {
  readonly name: string;
  /** The part whose list holds it. */
  readonly part: string;
  readonly node: XmlNode;
  readonly cachePart: string;
  readonly cache: XmlNode;
}

const targets = ({ package: source }: Workbook, part: string, type: string): readonly string[] =>
  source
    .relationships(part)
    .filter(({ type: own, target, external }) => !external && own.endsWith(`/${type}`) && source.has(target))
    .map(({ target }) => target);

export const framesOn = (
  book: Workbook,
  home: Pick<Sheet, 'part'>,
  kind: FrameKind,
): readonly StoredFrame[] =>
  targets(book, home.part, kind).flatMap(part =>
    childElements(book.package.xml(part)).flatMap(node => {
      const cachePart = cachesOf(book, kind).find(
        each => attr(book.package.xml(each), 'name') === attr(node, 'cache'),
      );
      if (!cachePart) return [];
      return [{ name: attr(node, 'name'), part, node, cachePart, cache: book.package.xml(cachePart) }];
    }),
  );

export const cachesOf = (book: Workbook, kind: FrameKind): readonly string[] =>
  targets(book, book.part, `${kind}Cache`);

/** Of slicers and timelines: names of the workbook that stand for nothing a person could use. */
export const cacheNames = (book: Workbook): ReadonlySet<string> =>
  new Set(
    (['slicer', 'timeline'] as const)
      .flatMap(kind => cachesOf(book, kind))
      .map(part => attr(book.package.xml(part), 'name')),
  );

/** The PivotTables that the cache filters, sheet by sheet. */
export function connectedReports(book: Workbook, cache: XmlNode): readonly ReportPlace[] {
  const entries = descendants(cache, 'pivotTable');
  if (entries.length === 0) return [];
  return allReports(book).filter(({ sheet, part }) =>
    entries.some(
      each =>
        attr(each, 'tabId') === String(sheet.id) &&
        attr(each, 'name').toLowerCase() === definitionOf(book, part).name.toLowerCase(),
    ),
  );
}

/** Whether the sheet shows any slicers or timelines. */
export const hasFrames = (book: Workbook, { part }: Pick<Sheet, 'part'>): boolean =>
  (['slicer', 'timeline'] as const).some(kind => targets(book, part, kind).length > 0);

/** How far the window has scrolled the frame since the workbook was opened: to an item, or to a day. */
export const scrolledTo = (book: Workbook, home: Pick<Sheet, 'part'>, name: string): number | undefined =>
  book.sheets.find(({ part }) => part === home.part)?.view.scrolledFrames?.[name];
