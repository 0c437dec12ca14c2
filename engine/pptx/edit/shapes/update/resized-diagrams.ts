// Diagrams that get another size, themselves or with their group, or letters of another width with another theme.
import { parseElement } from '#core/lossless/parse.ts';
import { readThemeScheme } from '#drawing/theme/theme-scheme.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { placeOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { themePartOf } from '#pptx/edit/shapes/insert/theme-defaults.ts';
import { readShapeView } from '#pptx/edit/shapes/shape-view.ts';
import { boxOfView } from '#pptx/edit/shapes/view-box.ts';
import { parsePartTree } from '#pptx/reading/package/part-tree.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { getPartXml, type PartMap } from '#pptx/stored/package/part-map.ts';
import { nativeShapes, spanOf } from '#pptx/stored/shape-index/shape-index.ts';
import { outOfGroups } from '#shapes/place/group-transform.ts';
import type { FrameSize } from '#smartart/edit/refit-drawing.ts';
import { diagramIn, refitDiagram, refitTexts } from '#smartart/edit/stored-diagram.ts';

/** To be asked before a shape is resized; the answer fits the drawings of its diagrams once it has its new size. */
export function diagramsToRedraw(scope: EditScope, part: string, id: string): () => void {
  const text = scope.text(part);
  const { start, end } = spanOf(shapeWithId(text, scope.shapeId(part, id)));
  const diagrams = diagramsIn(text).filter(({ frame }) => frame.start >= start && frame.end <= end);
  const before = diagrams.map(({ id: own, frame }) => ({
    own,
    frame: parseElement(frame.xml),
    size: seenSize(scope, part, own),
  }));
  return () =>
    changeDeckParts(scope.parts, parts => {
      for (const { own, frame, size } of before)
        refitDiagram(diagramIn(parts, part.slice(1), frame), size, seenSize(scope, part, own));
    });
}

const diagramsIn = (text: string) =>
  nativeShapes(text).filter(
    ({ frame }) => frame.localName === 'graphicFrame' && /[<:]relIds\b/.test(frame.xml),
  );

/** The font of a slide's texts that name none. */
export function bodyFontOf(parts: PartMap, slide: string): string | undefined {
  const theme = themePartOf(parts, slide);
  const text = theme && getPartXml(parts, theme);
  return text ? readThemeScheme(parsePartTree(text).root).fonts.minor.latin : undefined;
}

/** To be called when a slide may have another theme: `fontBefore` is what `bodyFontOf` said under the old one. */
export function refitDiagramTexts(scope: EditScope, slide: string, fontBefore: string | undefined): void {
  if (bodyFontOf(scope.parts, slide) === fontBefore) return;
  const diagrams = diagramsIn(scope.text(slide));
  if (diagrams.length === 0) return;
  changeDeckParts(scope.parts, parts => {
    for (const { id, frame } of diagrams) {
      const diagram = diagramIn(parts, slide.slice(1), parseElement(frame.xml));
      if (diagram) refitTexts(diagram, fontBefore, seenSize(scope, slide, id));
    }
  });
}

/** In which a diagram is seen on its slide. */
export function seenSize(scope: EditScope, part: string, id: string): FrameSize {
  const text = scope.text(part);
  const owner = shapeWithId(text, id);
  const view = readShapeView(scope.parts, part, text, owner);
  const { cx: width, cy: height } = outOfGroups(boxOfView(view), placeOf(text, owner).groups);
  return { width, height };
}
