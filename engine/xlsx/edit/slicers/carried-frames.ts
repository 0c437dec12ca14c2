// Slicers and timelines on the clipboard: what the lists and caches of their workbook say of them goes along.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { attr, descendants } from '#core/xml/node.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { cacheNames, framesOn } from '#xlsx/slicers/frame-parts.ts';
import { addCache, listFrame, type NewFrameKind } from './add-frame.ts';

export interface CarriedFrame {
  readonly kind: NewFrameKind;
  readonly name: string;
  /** As its list has them. */
  readonly attributes: Readonly<Record<string, string>>;
  /** The markup of its cache. */
  readonly cache: string;
  /** The name of the table that it filters. */
  readonly table?: string;
}

/** The frames with these names on a sheet. */
export function carriedFrames(
  book: Workbook,
  home: { readonly part: string },
  names: ReadonlySet<string>,
): readonly CarriedFrame[] {
  return (['slicer', 'timeline'] as const).flatMap(word =>
    framesOn(book, home, word)
      .filter(({ name }) => names.has(name))
      .map(({ name, node, cache, cachePart }): CarriedFrame => {
        const id = attr(descendants(cache, 'tableSlicerCache')[0], 'tableId');
        const table = id ? tableWithId(book, id) : undefined;
        return {
          kind: word === 'timeline' ? 'timeline' : id ? 'table' : 'pivot',
          name,
          attributes: node.attributes,
          cache: new TextDecoder().decode(book.package.partPeek(cachePart)),
          ...(table && { table: table.name }),
        };
      }),
  );
}

const tablesOf = ({ sheets }: Workbook) => sheets.flatMap(({ tables }) => tables);
const tableWithId = (book: Workbook, id: string) =>
  tablesOf(book).find(({ part }) => attr(book.package.xml(part), 'id') === id);

/**
 * Lists a copy on the sheet; gives its name, or nothing where the workbook doesn't hold what it filters. Call it within a
 * step.
 */
export function placeFrame(editor: WorkbookEditor, ref: SheetRef, carried: CarriedFrame): string | undefined {
  const { kind, attributes } = carried;
  const { cache: known = '', caption = carried.name } = attributes;
  const cache = cacheNames(editor.book).has(known) ? known : renewedCache(editor, carried);
  return cache === undefined ? undefined : listFrame(editor, ref, kind, caption, { ...attributes, cache });
}

/** Who cuts the last frame of a cache takes the cache along. */
function renewedCache(
  editor: WorkbookEditor,
  { kind, cache, table: wanted }: CarriedFrame,
): string | undefined {
  const { book } = editor;
  const root = parseElement(cache);
  const column = attribute(root, 'sourceName') ?? '';
  const table = tablesOf(book).find(({ name, columns }) => name === wanted && columns.includes(column));
  if (kind === 'table' ? !table : !filtersReport(book, root, column)) return undefined;
  return addCache(editor, kind, column, name => {
    setAttribute(root, 'name', name);
    for (const each of walk(root, 'tableSlicerCache'))
      setAttribute(each, 'tableId', attr(book.package.xml(table!.part), 'id'));
    return root;
  });
}

const filtersReport = (book: Workbook, root: LosslessNode, field: string): boolean =>
  allReports(book).some(
    ({ sheet, part, cache }) =>
      cache !== undefined &&
      cacheOf(book, cache).fields.some(({ name }) => name === field) &&
      walk(root, 'pivotTable').some(
        each =>
          attribute(each, 'tabId') === String(sheet.id) &&
          attribute(each, 'name') === definitionOf(book, part).name,
      ),
  );
