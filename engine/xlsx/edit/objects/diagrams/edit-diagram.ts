// The diagrams of a worksheet, as commands find and change them.
import { first } from '#core/lossless/find.ts';
import { relationshipsPart } from '#core/package/relationships.ts';
import { type ShownItem, shownItems } from '#objects/diagrams/shown-items.ts';
import { changeDiagram } from '#smartart/edit/change-diagram.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import { ownDiagram } from '#smartart/edit/own-parts.ts';
import { diagramIn, type StoredDiagram } from '#smartart/edit/stored-diagram.ts';
import { type DiagramFacts, diagramFacts } from '#smartart/model/diagram-facts.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import { anchorsOf, DrawingError, editDrawing } from '#xlsx/edit/objects/drawing-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

/** The size is that of its frame, in points. */
type PlacedDiagram = { readonly id: string; readonly box: Pick<Box, 'width' | 'height'> };

/**
 * Only the anchors' own objects are searched, so the id of a diagram within a group isn't found
 * and ends in the error below, like that of a shape or picture.
 */
export function editDiagram(
  editor: WorkbookEditor,
  ref: SheetRef,
  { id, box }: PlacedDiagram,
  edit: DiagramEdit,
  name = tr('Edit SmartArt'),
): void {
  const frame = sizeOf(box);
  editDrawing(editor, ref, name, (root, parts, part) => {
    const [anchor] = anchorsOf(root, new Set([id]));
    // Has to come before `diagramIn`, so that the parts looked up next are those the diagram has
    // after this call, and not the ones it had before.
    if (anchor) ownDiagram(parts, part, anchor, root);
    const diagram = anchor && diagramIn(parts, part, anchor);
    if (!diagram) throw new DrawingError(tr('This is no diagram that can be changed.'));
    changeDiagram(diagram, edit, { frame, language: editor.options.locale });
  });
}

/** The names of its parts; nothing for other objects. */
function partsOfDiagram(
  { package: source }: Workbook,
  sheet: { readonly part: string },
  id: string,
): Pick<StoredDiagram, 'data' | 'drawing' | 'layout'> | undefined {
  // A relationship can name a part that the package lacks, so the target is checked as well as the
  // link.
  const home = source.has(sheet.part) ? source.related(sheet.part, 'drawing') : undefined;
  if (!home || !source.has(home)) return undefined;
  const find = () => {
    const parts = new WorkbookParts(source);
    const [anchor] = anchorsOf(first(parts.read(home))!, new Set([id]));
    // The empty object stands in for a missing anchor and for an object that is no diagram, so
    // both leave `data` undefined and give no result.
    const { data, drawing, layout } = (anchor && diagramIn(parts, home, anchor)) ?? {};
    return data === undefined ? undefined : { data, drawing, layout };
  };
  // The id is in the key because one drawing can hold several diagrams. The names rest on the
  // drawing's relationships as much as on its markup, so that part is handed over, too.
  return source.derived(home, `diagram ${id}`, find, [relationshipsPart(home)]);
}

/** What is shown of a diagram beside the sheet; nothing for other objects. */
export function factsOfDiagram(
  book: Workbook,
  sheet: { readonly part: string },
  id: string,
): DiagramFacts | undefined {
  // Works in two stages: the drawing leads to the name of the data part, and the facts are then
  // derived from that part under its own name. An edit of the texts thus concerns only the second
  // stage.
  const data = partsOfDiagram(book, sheet, id)?.data;
  if (data === undefined) return undefined;
  const { package: source } = book;
  return source.derived(data, 'diagram facts', () => diagramFacts(source.xml(data)));
}

/** Where a diagram shows its items, and how. */
export function itemsOfDiagram(
  book: Workbook,
  sheet: { readonly part: string },
  { id, box }: PlacedDiagram,
): readonly ShownItem[] {
  // Without data or a drawing there is nothing to place, and the list is empty. A missing layout
  // alone doesn't stop it and is passed on as undefined, as is a missing theme.
  const { data, drawing, layout } = partsOfDiagram(book, sheet, id) ?? {};
  if (data === undefined || drawing === undefined) return [];
  const { package: source } = book;
  const theme = source.related(book.part, 'theme');
  return shownItems(
    {
      data: source.xml(data),
      drawing: source.xml(drawing),
      layout: layout === undefined ? undefined : source.xml(layout),
    },
    sizeOf(box),
    theme && source.has(theme) ? source.xml(theme) : undefined,
  );
}

/**
 * Frames come in points, while the diagram code counts in EMU, 12,700 to the point: a box of 300
 * by 200 becomes 3,810,000 by 2,540,000.
 */
const sizeOf = ({ width, height }: PlacedDiagram['box']) => ({
  width: width * emuPerPoint,
  height: height * emuPerPoint,
});
