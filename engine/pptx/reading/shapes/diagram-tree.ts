// Finds the shapes of a diagram: in its saved drawing or, where that is missing or empty, by laying it out.
import { child, type XmlNode } from '#core/xml/node.ts';
import type { SlideDiagram } from '#pptx/deck-model/shape.ts';
import type { PartContext } from '#pptx/reading/part-context.ts';
import { withBackground } from '#smartart/drawing/background.ts';
import { drawDiagram } from '#smartart/drawing/draw-diagram.ts';
import { type TextFacts, textFacts } from '#smartart/text-fit/text-facts.ts';
import { olderDiagramTree } from './older-diagram.ts';

export interface DiagramTree {
  /** An `spTree`. */
  readonly tree: XmlNode;
  /** The part whose links it names. */
  readonly part?: string | undefined;
  /** By the model ids of its shapes. */
  readonly texts?: ReadonlyMap<string, TextFacts>;
}

/** The shapes of a diagram in a frame of that size in EMU; nothing where neither the file nor the layout tells. */
export function diagramTree(
  diagram: SlideDiagram,
  frame: { readonly width: number; readonly height: number },
  { package: parts, theme }: Pick<PartContext, 'package' | 'theme'>,
): DiagramTree | undefined {
  if (diagram.olderDrawing) {
    const tree = olderDiagramTree(diagram.olderDrawing, frame, parts);
    return tree && { tree };
  }
  const part = (path: string | undefined) => (path === undefined ? undefined : parts.treeOnce(path));
  const data = part(diagram.dataPart);
  const layout = part(diagram.layoutPart);
  const known = data && layout && { texts: textFacts(data, layout) };
  const saved = child(part(diagram.drawingPart), 'spTree');
  if (saved && (child(saved, 'sp') ?? child(saved, 'grpSp') ?? child(saved, 'pic')))
    return { tree: withBackground(saved, data, frame, false), part: diagram.drawingPart, ...known };
  if (!data || !layout) return undefined;
  const looks = { quickStyle: part(diagram.quickStylePart), colors: part(diagram.colorsPart) };
  const tree = drawDiagram({ data, layout, ...looks, theme: theme.colors }, frame);
  return tree && { tree: withBackground(tree, data, frame, true), part: diagram.dataPart, ...known };
}
