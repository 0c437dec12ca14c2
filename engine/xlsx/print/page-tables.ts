// What printed sheets mean to people who have a PDF read aloud: each page is a table of the cells that show on it.
import type { PdfStructure, PdfStructureNode } from '#painting/pdf/tags/structure.ts';
import type { Primitive, Scene } from '#types/scene.ts';
import { cellAddress, positionIn } from '#xlsx/model/address.ts';

/** Collects the tables of pages as they are laid out. Sheets have cells of the same names, so pages tell theirs apart. */
export class PageTables {
  readonly #tables = new Map<number, PdfStructureNode>();

  get structure(): PdfStructure {
    const inOrder = [...this.#tables].sort(([one], [other]) => one - other);
    return { children: inOrder.map(([, table]) => table) };
  }

  /** The page with texts that name their cell of the page's table. */
  add(scene: Scene, page: number): Scene {
    const table = tableOf(scene.primitives, page);
    if (!table) return scene;
    this.#tables.set(page, table);
    const primitives = scene.primitives.map((primitive): Primitive => {
      const { source } = primitive;
      if (primitive.kind !== 'text' || !source?.address) return primitive;
      return { ...primitive, source: { ...source, address: `${page}/${source.address}` } };
    });
    return { ...scene, primitives };
  }
}

/** Columns without a text on the page are left out; every other one has a cell in each row, so that they stay in line. */
function tableOf(primitives: readonly Primitive[], page: number): PdfStructureNode | undefined {
  const rows = new Map<number, Set<number>>();
  for (const { kind, source } of primitives) {
    const place = kind === 'text' ? positionIn(source?.address) : undefined;
    if (place) rows.set(place.row, (rows.get(place.row) ?? new Set()).add(place.column));
  }
  if (rows.size === 0) return undefined;
  const ascending = (numbers: Iterable<number>) => [...numbers].sort((one, other) => one - other);
  const columns = ascending(new Set([...rows.values()].flatMap(row => [...row])));
  const cell = (row: number, column: number): PdfStructureNode =>
    rows.get(row)!.has(column)
      ? { type: 'TD', address: `${page}/${cellAddress(row, column)}` }
      : { type: 'TD' };
  return {
    type: 'Table',
    children: ascending(rows.keys()).map(row => ({
      type: 'TR',
      children: columns.map(column => cell(row, column)),
    })),
  };
}
