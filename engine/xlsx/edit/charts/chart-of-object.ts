// The chart that an object of a worksheet shows, as commands find and change it.
import { type ChartLink, reframe } from '#charts/create/chart-part.ts';
import { editStoredChart } from '#charts/create/edit-stored-chart.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import type { SeriesSource } from '#charts/data/series-source.ts';
import { readSources } from '#charts/data/series-sources.ts';
import type { ChartEdit } from '#charts/edit/chart-edit.ts';
import { type ChartFacts, chartFacts } from '#charts/edit/facts/chart-facts.ts';
import { inTypedSeries } from '#charts/edit/series/typed-number.ts';
import { cannotChange } from '#charts/stored/refused.ts';
import { showsHidden } from '#charts/stored/values.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { usualColorName, withColorNames } from '#drawing/colors/color-names.ts';
import { pictureRegister } from '#shapes/pictures/register-picture.ts';
import { tr } from '#types/tr.ts';
import { chartCells } from '#xlsx/drawings/chart-cells.ts';
import { chartReference } from '#xlsx/drawings/chart-reference.ts';
import { countHidden } from '#xlsx/drawings/hidden-points.ts';
import { readSheetChart } from '#xlsx/drawings/sheet-charts.ts';
import {
  anchorsOf,
  contentOf,
  type DrawnSheet,
  editDrawing,
  sheetDrawnOn,
} from '#xlsx/edit/objects/drawing-edit.ts';
import { olderFrame } from '#xlsx/edit/objects/new-object.ts';
import { dropUnnamedLinks } from '#xlsx/edit/objects/object-commands.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { OtherSheet, Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { firstSheet } from '#xlsx/read/empty-sheet.ts';
import { changeCells } from './change-cells.ts';
import { nameCells, showCells } from './chart-names.ts';
import { noteNewColors } from './pivot/follow-report.ts';

/** The part behind a frame of a drawing; nothing for a frame without a chart. */
function chartPart(parts: StagedParts, drawing: string, root: LosslessNode, id: string): string | undefined {
  // The way goes from the object's anchor to its content, from there to the id on the first chart
  // element, and by that id through the relationships of the drawing to the part.
  const [anchor] = anchorsOf(root, new Set([id]));
  const content = anchor && contentOf(anchor);
  const link = content && attribute(walk(content, 'chart')[0], 'id');
  // Id and type must both fit. The type ends in /chart or, for the younger kinds, in /chartEx.
  const found = parts
    .relationships(drawing)
    .find(each => each.id === link && /\/chart(?:Ex)?$/.test(each.type));
  // A link to a part that the package doesn't have counts as no chart.
  return found && parts.has(found.target) ? parts.partName(found.target) : undefined;
}

/** The name of the part with the chart that an object shows; nothing for other objects. */
export function chartPartOf(
  { package: source }: Workbook,
  { part }: DrawnSheet,
  id: string,
): string | undefined {
  // A sheet without a drawing ends in undefined just as an object without a chart does, so callers
  // can't tell the two apart.
  const parts = new WorkbookParts(source);
  const drawing = parts.has(part) ? parts.related(part, 'drawing') : undefined;
  const root = drawing && first(parts.read(drawing));
  return root ? chartPart(parts, drawing, root, id) : undefined;
}

/** The worksheet whose cells a chart means where it names none. */
export const homeOfChart = (book: Workbook, sheet: DrawnSheet): Sheet =>
  'cells' in sheet ? sheet : firstSheet(book);

/** The root of its part, to be read. */
function chartRoot(book: Workbook, sheet: DrawnSheet, id: string): LosslessNode | undefined {
  const part = chartPartOf(book, sheet, id);
  return part === undefined ? undefined : first(new WorkbookParts(book.package).read(part));
}

/** The same, naming its cells itself, as charts outside of workbooks do. */
export function rootWithCells(book: Workbook, sheet: DrawnSheet, id: string): LosslessNode | undefined {
  const root = chartRoot(book, sheet, id);
  // Charts of the older kinds name their cells already. Their tree is returned as it was read,
  // without a copy, so callers should only read it.
  if (!root || !isNewerRoot(root)) return root;
  // showCells writes into the tree that it gets; the copy keeps the hidden names in the one that
  // was read.
  const shown = cloneTree(root);
  showCells(book, shown);
  return shown;
}

/** Where its series come from, for a person to change. */
export function chartSources(book: Workbook, sheet: DrawnSheet, id: string): readonly SeriesSource[] {
  const root = rootWithCells(book, sheet, id);
  return root ? readSources(root) : [];
}

/** What is shown of the chart beside the sheet. */
export function factsOfChart(book: Workbook, sheet: DrawnSheet, id: string): ChartFacts | undefined {
  const part = chartPartOf(book, sheet, id);
  const { chart, colors } = part ? readSheetChart(book, homeOfChart(book, sheet), part) : {};
  return chart && colors && chartFacts(chart, colors);
}

/** Its frame names another chart from here on. */
function reframeObject(root: LosslessNode, id: string, link: ChartLink): void {
  const [anchor] = anchorsOf(root, new Set([id]));
  const frame = anchor && contentOf(anchor);
  // Reached only after the chart itself was edited, so a frame that can't be found must stop the
  // edit: it would go on naming the former chart.
  if (!frame) throw cannotChange();
  reframe(anchor, frame, link, () => olderFrame(frame));
}

/** Changes charts as one step, as far as the sheet's protection allows. */
export function editCharts(
  editor: WorkbookEditor,
  ref: SheetRef | OtherSheet,
  ids: readonly string[],
  asked: ChartEdit,
  name = tr('Format Chart'),
): void {
  const sheet = sheetDrawnOn(editor, ref);
  // Only an edit with a number needs the sources, and only those of the first chart, because a
  // pulled number belongs to one chart. From here on `edit` counts, not `asked`.
  const edit = asked.number ? inTypedSeries(chartSources(editor.book, sheet, ids[0] ?? ''), asked) : asked;
  const home = homeOfChart(editor.book, sheet);
  // `number` and `sums` change cells of the workbook; `rest` is what changes the chart parts.
  const { number, sums, ...rest } = edit;
  if (number || sums) {
    const [id = ''] = ids;
    const root = chartRoot(editor.book, sheet, id);
    // Points are counted with the hidden cells among them: if the second of three cells is hidden,
    // point 2 still means the third one, and point 1 is a hole that changeCells refuses.
    changeCells(editor, home, chartSources(editor.book, sheet, id), edit, {
      showsHidden: root && showsHidden(root),
      countsHidden: true,
    });
    // A pulled number or new totals alone are done here; otherwise an edit without content would
    // go through the drawing and the chart parts.
    if (Object.keys(rest).length === 0) return;
  }
  // Made after changeCells, so that the chart is edited with the numbers that the cells hold now.
  const cells = chartCells(editor.book, { home });
  const change = (root: LosslessNode, parts: StagedParts, drawing: string) => {
    for (const id of ids) {
      const part = chartPart(parts, drawing, root, id);
      // One object without a chart refuses the edit for all of `ids`.
      if (!part) throw cannotChange();
      const picture = pictureRegister(parts, part, 'xl/media/');
      const named = withColorNames(rest, usualColorName);
      // This changes the staged part before editStoredChart opens it by its name, so that one
      // finds references where hidden names stood.
      const stored = first(parts.write(part))!;
      // A reference can be read as one only where it stands itself.
      if (isNewerRoot(stored)) showCells(editor.book, stored);
      else countHidden(stored, editor.book);
      const namedCells = (text: string) => chartReference(editor.book, home, text);
      const host = { cells, picture, sheet: home.name, named: namedCells };
      // A link comes back where the frame has to name another chart than before; without one the
      // frame stays as it is.
      const link = editStoredChart({ parts, owner: drawing, part }, named, host);
      if (link) reframeObject(root, id, link);
      dropUnnamedLinks(root, parts, drawing);
      // Looked up anew through the frame: after reframing, `part` may no longer be the one that
      // the object shows, and the kind of the chart may have changed with it.
      const now = first(parts.write(chartPart(parts, drawing, root, id)!))!;
      // Undoes showCells for the younger kinds: in a workbook without such names, Sheet1!$B$2:$B$9
      // goes behind _xlchart.v1.0. It changes the names of the book as well, so it has to run
      // within the transaction.
      if (isNewerRoot(now)) nameCells(editor, now, parts);
    }
  };
  editor.transact(name, () => {
    editDrawing(editor, ref, name, change);
    // `sheet` is from before the edit; the parts have to be found in the book as it is now, since
    // a chart may have got another one.
    const current = sheetDrawnOn(editor, ref);
    noteNewColors(
      editor,
      ids.flatMap(id => chartPartOf(editor.book, current, id) ?? []),
    );
  });
}
