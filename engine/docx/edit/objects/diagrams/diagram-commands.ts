// Diagrams in the text of Word documents: putting them in, and changing what they say and how they look.
import { attribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { escapeXml } from '#core/xml/entities.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { newDrawingId } from '#docx/edit/objects/drawing-ids.ts';
import {
  type Drawing,
  type DrawingPlace,
  drawingCommand,
  findDrawing,
} from '#docx/edit/objects/find-drawing.ts';
import { declared, emu } from '#docx/edit/objects/namespaces.ts';
import { sizeOf } from '#docx/edit/objects/size-and-turn.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { lineWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { ensureTheme } from '#drawing/theme/theme-part.ts';
import { type ShownItem, shownItems } from '#objects/diagrams/shown-items.ts';
import { changeDiagram } from '#smartart/edit/change-diagram.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import { type NewDiagram, newDiagram } from '#smartart/edit/new-diagram.ts';
import { ownDiagram } from '#smartart/edit/own-parts.ts';
import { diagramIn } from '#smartart/edit/stored-diagram.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** As large as most diagrams are, in points. */
const usualSize = { width: 432, height: 252 };

/** Puts a diagram in the line before what is selected, no wider than the text there. */
export const insertDiagram =
  (diagram: NewDiagram): WordCommand =>
  edit => {
    const { range, document, parts, prefix } = edit;
    ensureTheme(parts, document.model.part);
    const width = Math.min(usualSize.width, lineWidthAt(document, range.start.paragraph));
    const frame = { width: emu(width), height: emu((width * usualSize.height) / usualSize.width) };
    const language = document.model.defaultLanguage;
    // Adds the diagram to the story's part, which is the one that will hold the drawing: the ids
    // in the returned graphic are looked up among that part's relationships.
    const graphic = newDiagram(parts, document.story.part, diagram, { frame, language });
    // Only a label for people, counted from the drawings in this story: with three there, the new
    // one is number 4. What tells drawings apart is the id from `newDrawingId`.
    const name = tr('Diagram {number}', { number: walk(document.tree, 'docPr').length + 1 });
    // Outlines reach a little beyond the shapes at both sides.
    const drawing = `<w:drawing><wp:inline${declared('wp')} distT="0" distB="0" distL="0" distR="0"><wp:extent cx="${frame.width}" cy="${frame.height}"/><wp:effectExtent l="38100" t="0" r="38100" b="0"/><wp:docPr id="${newDrawingId(edit)}" name="${escapeXml(name)}"/><wp:cNvGraphicFramePr/>${serialize(graphic)}</wp:inline></w:drawing>`;
    const run = `<w:r><w:rPr><w:noProof/></w:rPr>${drawing}</w:r>`;
    // The markup above is written with `w:`, and is brought to the document's own prefix before it
    // is parsed.
    const node = parseElement(withPrefix(run, prefix));
    // An empty range at the start of the selection, so that `replaceWith` only inserts and the
    // selected text stays.
    const at = { start: range.start, end: range.start };
    return { anchor: replaceWith(edit, at, [{ content: [node] }]).caret };
  };

/**
 * Changes the diagram's stored parts within the frame that the drawing has now. It throws an error
 * meant for the user where the drawing holds no diagram that can be read.
 */
export const editDiagram = (place: DrawingPlace, change: DiagramEdit): WordCommand =>
  drawingCommand(place, (found, { parts, document }) => {
    const owner = document.story.part;
    // Has to come before `diagramIn`: copies of a drawing can begin with the same parts, and a
    // change must reach this one alone. Looked up earlier, the diagram could still be the shared
    // one.
    ownDiagram(parts, owner, found.drawing, document.tree);
    const diagram = diagramIn(parts, owner, found.drawing);
    if (!diagram) throw new UserFacingError(tr('This is no diagram that can be changed.'));
    // The size is read from the drawing and not from the usual size, since the user may have
    // resized it.
    const { width, height } = sizeOf(found);
    const frame = { width: emu(width), height: emu(height) };
    changeDiagram(diagram, change, { frame, language: document.model.defaultLanguage });
  });

/** The part with the data of the diagram that a drawing shows; nothing for other drawings. */
export function diagramDataOf(
  document: WordEditingDocument,
  { paragraph, ...place }: DrawingPlace,
): string | undefined {
  const node = document.paragraphs[paragraph]?.node;
  const found = node && findDrawing(node, place);
  return found && diagramDataIn(document, found);
}

/**
 * Follows the `dm` id of the drawing's `relIds` through the relationships of the story's part.
 * Those ids mean something only within that part, so the drawing must come from this document's
 * current story.
 */
export function diagramDataIn(
  { package: source, story }: WordEditingDocument,
  { drawing }: Pick<Drawing, 'drawing'>,
): string | undefined {
  const [names] = walk(drawing, 'relIds');
  const id = attribute(names, 'dm');
  const link = id && source.relationships(story.part).find(each => each.id === id && !each.external);
  // A link may name a part that the package lacks; that counts as no diagram.
  return link && source.has(link.target) ? source.partName(link.target) : undefined;
}

/** Where a drawing shows the items of its diagram, and how. */
export function diagramItems(
  { paragraphs, package: source, story }: WordEditingDocument,
  { paragraph, ...place }: DrawingPlace,
): readonly ShownItem[] {
  const node = paragraphs[paragraph]?.node;
  const found = node && findDrawing(node, place);
  // `diagramIn` takes parts that can be edited, so the package is wrapped for this one lookup. The
  // wrapper is dropped afterwards and nothing is written.
  const diagram = found && diagramIn(new StagedParts(source), story.part, found.drawing);
  // Items are found by where they are drawn, so a diagram without a stored drawing has none to
  // show.
  if (!diagram?.drawing) return [];
  const { width, height } = sizeOf(found!);
  const frame = { width: emu(width), height: emu(height) };
  // From the package's root to the main document, and from there to its theme. The theme is
  // optional, and so is the layout below.
  const theme = source.related(source.related('', 'officeDocument') ?? '', 'theme');
  return shownItems(
    {
      data: source.xml(diagram.data),
      drawing: source.xml(diagram.drawing),
      layout: diagram.layout === undefined ? undefined : source.xml(diagram.layout),
    },
    frame,
    theme && source.has(theme) ? source.xml(theme) : undefined,
  );
}
