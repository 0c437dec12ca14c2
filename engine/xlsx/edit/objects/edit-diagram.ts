// The diagrams of a worksheet, as commands find and change them.
import { first } from '#core/lossless/find.ts';
import { changeDiagram } from '#smartart/edit/change-diagram.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import { ownDiagram } from '#smartart/edit/own-parts.ts';
import { diagramIn } from '#smartart/edit/stored-diagram.ts';
import { type DiagramFacts, diagramFacts } from '#smartart/model/diagram-facts.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { emuPerPoint } from '#types/units.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { anchorsOf, DrawingError, editDrawing } from './drawing-edit.ts';

/** The size is that of its frame, in points. */
type PlacedDiagram = { readonly id: string; readonly box: Pick<Box, 'width' | 'height'> };

/**
 * Should several anchors carry the id, the first one in the drawing, which lies furthest back, is
 * changed. An id that fits none, or an object that is no diagram, throws.
 */
export function editDiagram(
  editor: WorkbookEditor,
  ref: SheetRef,
  { id, box }: PlacedDiagram,
  edit: DiagramEdit,
  name = tr('Edit SmartArt'),
): void {
  // From points to EMU, so a width of 10 points is passed on as 127,000.
  const frame = { width: box.width * emuPerPoint, height: box.height * emuPerPoint };
  editDrawing(editor, ref, name, (root, parts, part) => {
    const [anchor] = anchorsOf(root, new Set([id]));
    // Done first, because `diagramIn` must find the parts that belong to the diagram from here on.
    if (anchor) ownDiagram(parts, part, anchor, root);
    const diagram = anchor && diagramIn(parts, part, anchor);
    if (!diagram) throw new DrawingError(tr('This is no diagram that can be changed.'));
    changeDiagram(diagram, edit, { frame, language: editor.options.locale });
  });
}

/** What is shown of a diagram beside the sheet; nothing for other objects. */
export function factsOfDiagram(
  { package: source }: Workbook,
  sheet: { readonly part: string },
  id: string,
): DiagramFacts | undefined {
  // Sheets without a drawing, or with a link to one that is gone, give undefined and no error,
  // unlike in `editDiagram`.
  const drawing = source.has(sheet.part) ? source.related(sheet.part, 'drawing') : undefined;
  if (!drawing || !source.has(drawing)) return undefined;
  // Derives just the name of the data part, kept apart by id since diagrams can share a drawing.
  const data = source.derived(drawing, `data of diagram ${id}`, () => {
    const parts = new WorkbookParts(source);
    const [anchor] = anchorsOf(first(parts.read(drawing))!, new Set([id]));
    return anchor && diagramIn(parts, drawing, anchor)?.data;
  });
  // Covers an unknown id as well as an object that isn't a diagram.
  if (!data) return undefined;
  // The facts hang on the data part, whose contents they are read from, and not on the drawing
  // that led there.
  return source.derived(data, 'diagram facts', () => diagramFacts(source.xml(data)));
}
