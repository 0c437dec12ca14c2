// A drawing by the id under which pages and the editor know it, with the elements that edits write.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** Where a drawing is kept: its paragraph in the open story, and its id, `<part>#drawing:<number>`. */
export interface DrawingPlace {
  readonly paragraph: number;
  readonly id: string;
}

/** The elements of one drawing that are there. */
export interface Drawing {
  readonly drawing: LosslessNode;
  /** What puts it into the line, or beside the text. */
  readonly position: LosslessNode;
  /** `pic:pic`, `wps:wsp`, `wpg:wgp` or a frame's content. */
  readonly content: LosslessNode | undefined;
  /** Its fill, line and transform. */
  readonly properties: LosslessNode | undefined;
  /** Its version for older programs. */
  readonly vml: LosslessNode | undefined;
  /** The run, alternate content and other elements around it, from the paragraph's child inwards. */
  readonly around: readonly LosslessNode[];
}

/** The drawings that a paragraph holds itself, and not in a text box. */
function* drawingsIn(node: LosslessNode, around: readonly LosslessNode[]): Generator<Drawing> {
  for (const each of elements(node)) {
    if (hasLocalName(each, 'drawing')) {
      const position = first(each, 'anchor') ?? first(each, 'inline');
      const content = first(first(first(position, 'graphic'), 'graphicData'));
      if (!position) continue;
      const properties = first(content, 'spPr') ?? first(content, 'grpSpPr');
      yield { drawing: each, position, content, properties, vml: fallbackOf(around), around };
    } else if (!/^(?:txbxContent|Fallback|pPr|rPr)$/.test(localName(each)))
      yield* drawingsIn(each, [...around, each]);
  }
}

function fallbackOf(around: readonly LosslessNode[]): LosslessNode | undefined {
  const alternate = around.findLast(each => hasLocalName(each, 'AlternateContent'));
  const picture = alternate && walk(first(alternate, 'Fallback') ?? alternate, 'pict')[0];
  return (
    picture && elements(picture).find(each => each.name.startsWith('v:') && localName(each) !== 'shapetype')
  );
}

/** Nothing when the paragraph doesn't hold it any more. */
export function findDrawing(paragraph: LosslessNode, id: string): Drawing | undefined {
  const number = /#drawing:(\d+)/.exec(id)?.[1];
  for (const drawing of drawingsIn(paragraph, []))
    if (attribute(first(drawing.position, 'docPr'), 'id') === number) return drawing;
  return undefined;
}

/** Changes one drawing; nothing happens when it isn't there. */
export const drawingCommand =
  (place: DrawingPlace, change: (drawing: Drawing, edit: WordEdit) => void): WordCommand =>
  edit => {
    const paragraph = edit.document.paragraphs[place.paragraph];
    if (!paragraph || !findDrawing(paragraph.node, place.id)) return undefined;
    const drawing = findDrawing(edit.paragraph(place.paragraph), place.id);
    if (drawing) change(drawing, edit);
    return undefined;
  };

export const isFloating = ({ position }: Drawing): boolean => hasLocalName(position, 'anchor');

/** The transform of the drawing's own frame, never that of a group's member. */
export const frameTransform = ({ properties }: Drawing): LosslessNode | undefined =>
  first(properties, 'xfrm');

export const numberOf = (node: LosslessNode | undefined, name: string): number =>
  Number(attribute(node, name)) || 0;
