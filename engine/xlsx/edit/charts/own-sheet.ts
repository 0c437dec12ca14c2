// Moves a chart from a worksheet to a sheet that shows it alone.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, remove } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { anchorsOf, DrawingError, editDrawing } from '#xlsx/edit/objects/drawing-edit.ts';
import { dropUnnamedLinks } from '#xlsx/edit/objects/object-commands.ts';
import { assertStructureEditable } from '#xlsx/edit/protection/may-edit.ts';
import { placeTabs } from '#xlsx/edit/sheets/tab-order.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { tabsInOrder } from '#xlsx/model/tabs.ts';
import type { OtherSheet, Workbook } from '#xlsx/model/workbook.ts';
import { newSheetPlace } from '#xlsx/read/empty-sheet.ts';

const type = (name: string) => `application/vnd.openxmlformats-officedocument.${name}+xml`;
const main = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const links = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const drawings = 'http://schemas.openxmlformats.org/drawingml/2006';

/** As large as a page on its side, less its margins; in EMU. */
const size = 'cx="9296400" cy="6067425"';

/** The sheet comes before the one with the chart, and to the front. */
export function moveToOwnSheet(editor: WorkbookEditor, ref: SheetRef, id: string): void {
  // A new sheet changes the structure of the workbook, so this is checked before anything is
  // touched.
  assertStructureEditable(editor.book);
  const home = editor.sheet(ref);
  // Drawing, tabs and active sheet change in one transaction, so one undo takes back the whole
  // move.
  editor.transact(tr('Move Chart'), () => {
    // Set within the callback below, and needed after it for the record of the new tab.
    let part = '';
    editDrawing(editor, ref, tr('Move Chart'), (root, parts, drawing) => {
      const [anchor] = anchorsOf(root, new Set([id]));
      const [chart] = anchor ? walk(anchor, 'chart') : [];
      // The chart element names its part by a relationship id, which counts within this drawing
      // alone.
      const link = parts.relationships(drawing).find(each => each.id === attribute(chart, 'id'));
      if (!anchor || !link) throw new DrawingError(tr('Select a chart first.'));
      // The copied frame still has the id of the old drawing here; it is replaced below, once the
      // new drawing has its own relationship.
      const own = parts.add(
        'xl/drawings/drawing1.xml',
        `<xdr:wsDr xmlns:xdr="${drawings}/spreadsheetDrawing" xmlns:a="${drawings}/main"><xdr:absoluteAnchor><xdr:pos x="0" y="0"/><xdr:ext ${size}/>${serialize(frameIn(anchor))}<xdr:clientData/></xdr:absoluteAnchor></xdr:wsDr>`,
        type('drawing'),
      );
      const next = parts.relate(own, link.type, link.target);
      for (const each of walk(parts.write(own), 'chart')) setAttribute(each, 'r:id', next);
      // Comes after the frame is copied and the chart is linked from its new drawing, so the chart
      // part has a link throughout. Links are tidied after the removal, when the anchor no longer
      // names its own.
      remove(root, anchor);
      dropUnnamedLinks(root, parts, drawing);
      part = parts.add(
        'xl/chartsheets/sheet1.xml',
        `<chartsheet xmlns="${main}" xmlns:r="${links}"><sheetPr/><sheetViews><sheetView workbookViewId="0" zoomToFit="1"/></sheetViews><pageMargins left="0.7" right="0.7" top="0.75" bottom="0.75" header="0.3" footer="0.3"/></chartsheet>`,
        type('spreadsheetml.chartsheet'),
      );
      const sheet = first(parts.write(part))!;
      // Goes to the end of the children, because the schema wants the drawing after the page
      // margins.
      sheet.children.push(create('drawing', { 'r:id': parts.relate(part, 'drawing', own) }));
    });
    // Taken after the drawing edit, so that the new tab is added to the book with the new parts.
    const { book } = editor;
    const place = newSheetPlace(book);
    const tab: OtherSheet = {
      ...place,
      part,
      kind: 'chart',
      name: freeName(book),
      tab: -1,
      state: 'visible',
    };
    // Inserting at the place of the home sheet pushes that one to the right: with home at 2, the
    // new tab becomes 2 and home 3. The -1 above is no real place.
    placeTabs(editor, tabsInOrder(book).toSpliced(home.tab, 0, tab));
    editor.changeBook({ activeSheet: tab.id });
  });
}

function freeName(book: Workbook): string {
  // Names are compared without regard to case, as sheet names that differ in case alone count as
  // equal. With Chart1 and chart2 taken, the result in English is Chart3.
  const taken = new Set(tabsInOrder(book).map(({ name }) => name.toLowerCase()));
  for (let number = 1; ; number++) {
    const name = tr('Chart{number}', { number });
    if (!taken.has(name.toLowerCase())) return name;
  }
}

/** With what older programs show in its place. */
function frameIn(anchor: LosslessNode): LosslessNode {
  // The wrapper is preferred, because taking just a frame from inside it would lose the fallback.
  // An anchor with neither, such as one of a picture, is refused.
  const shown = first(anchor, 'AlternateContent') ?? first(anchor, 'graphicFrame');
  if (!shown) throw new DrawingError(tr('Select a chart first.'));
  return cloneTree(shown);
}
