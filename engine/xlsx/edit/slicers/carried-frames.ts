// Slicers and timelines on the clipboard: what the lists and caches of their workbook say of them goes along.
import { attr, descendants } from '#core/xml/node.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { allReports, cacheOf, definitionOf } from '#xlsx/pivots/reports.ts';
import { findDescendants, type RawElement } from '#xlsx/raw-xml/element.ts';
import { parseRawXml } from '#xlsx/raw-xml/parse.ts';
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
  const { root } = parseRawXml(new TextEncoder().encode(cache));
  const column = root.attrs.get('sourceName') ?? '';
  const table = tablesOf(book).find(({ name, columns }) => name === wanted && columns.includes(column));
  if (kind === 'table' ? !table : !filtersReport(book, root, column)) return undefined;
  return addCache(editor, kind, column, name => {
    root.attrs.set('name', name);
    for (const { attrs } of findDescendants(root, 'tableSlicerCache'))
      attrs.set('tableId', attr(book.package.xml(table!.part), 'id'));
    return root;
  });
}

const filtersReport = (book: Workbook, root: RawElement, field: string): boolean =>
  allReports(book).some(
    ({ sheet, part, cache }) =>
      cache !== undefined &&
      cacheOf(book, cache).fields.some(({ name }) => name === field) &&
      findDescendants(root, 'pivotTable').some(
        ({ attrs }) =>
          attrs.get('tabId') === String(sheet.id) && attrs.get('name') === definitionOf(book, part).name,
      ),
  );
